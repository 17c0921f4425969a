import { escapeMarkup } from '@/both/escapeMarkup'
import { mailsNewestFirst } from './outbox'
import type { Mail } from '../store/serverTables'

const style = `
  * { box-sizing: border-box }
  body { margin: 0; height: 100dvh; display: grid; grid-template: auto 1fr / minmax(280px, 380px) 1fr;
    font: 15px/1.45 system-ui, sans-serif; color: #1f2933; background: #f4f6f8 }
  header { grid-column: 1 / -1; padding: 14px 20px; background: #fff; border-bottom: 1px solid #dfe4ea }
  h1 { margin: 0; font-size: 18px }
  h1 small { margin-left: 6px; font-weight: 400; color: #5f6c7b }
  ul { margin: 0; padding: 0; overflow: auto; list-style: none; border-right: 1px solid #dfe4ea }
  li a { display: block; padding: 12px 20px; color: inherit; text-decoration: none; background: #fff;
    border-bottom: 1px solid #edf0f3 }
  li a:hover { background: #f0f7f6 }
  li a:focus-visible, .back:focus-visible { outline: 2px solid #0f766e; outline-offset: -2px }
  li a[aria-current] { background: #e6f2f1; box-shadow: inset 4px 0 #0f766e }
  li strong, li span { display: block; overflow: hidden; text-overflow: ellipsis; white-space: nowrap }
  li span, li time { color: #52606d; font-size: 13px }
  time { white-space: nowrap }
  main { display: flex; flex-direction: column; min-width: 0; padding: 20px; gap: 12px }
  h2 { margin: 0; font-size: 20px; overflow-wrap: anywhere }
  main p { margin: 0; color: #52606d; overflow-wrap: anywhere }
  iframe { flex: 1; width: 100%; border: 1px solid #dfe4ea; border-radius: 8px; background: #fff }
  .none { margin: auto; text-align: center }
  .back { display: none; color: #0f766e }
  @media (max-width: 767px) {
    body { grid-template-columns: 1fr }
    ul { border: 0 }
    .list main, .mail ul { display: none }
    li a[aria-current] { background: #fff; box-shadow: none }
    .back { display: inline-block; padding: 6px 0 }
    main { padding: 12px }
  }`

const sentAt = ({ sentAt }: Mail) => {
  const shown = sentAt.toLocaleString('en-GB', { dateStyle: 'medium', timeStyle: 'short' })
  return `<time datetime="${sentAt.toISOString()}">${shown}</time>`
}

const entry = (mail: Mail, isOpen: boolean) => `
  <li><a href="/outbox/${mail._id}"${isOpen ? ' aria-current="true"' : ''}>
    <strong>${escapeMarkup(mail.subject)}</strong><span>${escapeMarkup(mail.to)}</span>${sentAt(mail)}
  </a></li>`

// The frame runs no scripts of the mail. Links in the mail open in the whole window, not in the frame.
const content = (mail: Mail) => `
  <a class="back" href="/outbox">← All mail</a>
  <h2>${escapeMarkup(mail.subject)}</h2>
  <p>${mail.from ? `From ${escapeMarkup(mail.from)} · ` : ''}To ${escapeMarkup(mail.to)} · ${sentAt(mail)}</p>
  <iframe title="${escapeMarkup(mail.subject)}"
    sandbox="allow-top-navigation-by-user-activation allow-popups allow-popups-to-escape-sandbox"
    srcdoc="${escapeMarkup(`<base href="/" target="_top"><style>body{font-family:sans-serif}</style>${mail.html}`)}">
  </iframe>`

/**
 * Returns the page `/outbox`, which shows the mails that were sent. In a wide window, the open mail (or the newest one)
 * is shown next to the list. On a phone, only the list or the open mail is shown.
 */
export function outboxPage(id?: string) {
  const mails = mailsNewestFirst()
  const open = mails.find(({ _id }) => _id === id)
  const shown = open ?? mails[0]
  const entries = mails.map(mail => entry(mail, mail === shown)).join('')
  const empty = '<p class="none">No mail has been sent yet.</p>'
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Outbox</title>
<link rel="icon" href="data:,">
<style>${style}</style>
<body class="${open || !shown ? 'mail' : 'list'}">
<header><h1>Outbox <small>${mails.length}</small></h1></header>
<ul>${entries}</ul>
<main>${shown ? content(shown) : empty}</main>
</body>
</html>`
}
