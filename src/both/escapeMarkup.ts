const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Typed text for places that take markup. */
export const escapeMarkup = (text: string) => text.replace(/[&<>"']/g, sign => ENTITIES[sign]!)
