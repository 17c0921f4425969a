import { escapeMarkup } from '@/both/escapeMarkup'

const ADDRESS = /\b(?:https?|ftp|file):\/\/[-a-z\d+&@#/%?=~_|!:,.;]*[-a-z\d+&@#/%=~_|]/gi

/**
 * Converts a text to HTML, in which web addresses are links. In the phone app, `openLinksOutside` opens these links in
 * a browser.
 */
export const linkify = (text?: string) => {
  let [markup, done] = ['', 0]
  for (const { 0: address, index } of (text ?? '').matchAll(ADDRESS)) {
    const target = escapeMarkup(address)
    markup += escapeMarkup(text!.slice(done, index))
    markup += `<a href="${target}" target="_blank" rel="noopener">${target}</a>`
    done = index + address.length
  }
  return markup + escapeMarkup((text ?? '').slice(done))
}
