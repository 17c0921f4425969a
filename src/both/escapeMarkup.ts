const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Escapes a text for use in HTML. */
export const escapeMarkup = (text: string) => text.replace(/[&<>"']/g, sign => ENTITIES[sign]!)
