import sanitize from 'sanitize-html'
import { refuse } from '../connection/refuse'

/** What an address hides is looked for again and again, which costs the square of its length. */
const LONGEST_VALUE = 10_000

const options: sanitize.IOptions = {
  allowedTags: [...sanitize.defaults.allowedTags, 'img'],
  allowedAttributes: {
    '*': ['style', 'align', 'width', 'height'],
    a: ['href'],
    img: ['src', 'alt'],
    td: ['colspan', 'rowspan'],
    th: ['colspan', 'rowspan'],
  },
  nonTextTags: ['script', 'style', 'textarea', 'option', 'title', 'svg'],
  parseStyleAttributes: false,
  transformTags: {
    '*': (tagName, attribs) => ({
      tagName,
      attribs: Object.fromEntries(
        Object.entries(attribs).filter(([, { length }]) => length <= LONGEST_VALUE),
      ),
    }),
  },
}

/** Elements inside one another cost the square of their number, and each sign that is written out costs a step. */
const MOST_STEPS = 20_000

/** A page that somebody else has put together, without all that could run or mislead in a mail program. */
export function cleanMarkup(html: string) {
  if (html.split(/[<&]/).length > MOST_STEPS) refuse('mailTooLong', 'Es demasiado largo para un correo.')
  return sanitize(html, options)
}
