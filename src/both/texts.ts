/** Texts, nested by the parts of their keys: "clients.table.NORESULTS". */
export interface Texts {
  [part: string]: Texts | string
}
export type Values = Readonly<Record<string, unknown>> | readonly unknown[]

export const textAt = (texts: Texts | undefined, key: string) => {
  let found: Texts | string | undefined = texts
  for (const part of key.split('.')) found = typeof found === 'object' ? found[part] : undefined
  return typeof found === 'string' ? found : undefined
}

/** Replaces `{{name}}` or `{{0}}` in a text by values. */
export const fillIn = (text: string, values: Values, formatValue = (value: string) => value) =>
  text.replace(/\{\{(\w+)\}\}/g, (_, name) =>
    formatValue(String((values as Record<string, unknown>)[name] ?? '')),
  )
