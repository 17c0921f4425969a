interface Shared {
  link: string
  /** The name of the person who shares the link. */
  name: string
  text: string
  textNoEmoji: string
  invitation: string
}

const page = (address: string, query: Record<string, string>) =>
  `${address}?${Object.entries(query)
    .map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    .join('&')}`

/**
 * Returns a URL for each service, such as a social network or a mail service. The URL opens the service to share the
 * link.
 */
export const shareAddresses = ({ link, name, text, textNoEmoji, invitation }: Shared) => {
  const [first = '', second = ''] = text.split('.')
  return {
    facebook: page('https://www.facebook.com/sharer/sharer.php', {
      kid_directed_site: '0',
      sdk: 'joey',
      u: link,
      display: 'popup',
      ref: 'plugin',
      src: 'share_button',
      quote: textNoEmoji,
    }),
    whatsapp: page('https://api.whatsapp.com/send', { text: text + link }),
    linkedin: page('https://www.linkedin.com/sharing/share-offsite/', { url: link }),
    gmail: page('https://mail.google.com/mail/u/0/', {
      view: 'cm',
      fs: '1',
      su: name + invitation,
      body: `${first}. \n\n${second}\n\n${link}`,
      tf: '1',
    }),
  }
}
