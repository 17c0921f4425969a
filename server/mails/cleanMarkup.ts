import sanitize from 'sanitize-html'
import { refuse } from '../rights/refuse'

/**
 * The longest value of an attribute, in characters. Longer values are removed, because the time to check them grows
 * with the square of their length.
 */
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

/**
 * The most elements and escaped characters in a mail. The time to clean nested elements grows with the square of their
 * number.
 */
const MOST_STEPS = 20_000

/** Cleans HTML that a page has sent. The mail then contains nothing that could run scripts or mislead the reader. */
export function cleanMarkup(html: string) {
  if (html.split(/[<&]/).length > MOST_STEPS) refuse('mailTooLong')
  return sanitize(html, options)
}
