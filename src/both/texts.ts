/** Texts stand under dotted keys: "clients.table.NORESULTS". */
export interface Texts {
  [part: string]: Texts | string
}
export type Values = Readonly<Record<string, unknown>> | readonly unknown[]

export const textAt = (texts: Texts | undefined, key: string) => {
  let found: Texts | string | undefined = texts
  for (const part of key.split('.')) found = typeof found === 'object' ? found[part] : undefined
  return typeof found === 'string' ? found : undefined
}

/** Puts values into a text, by name or in order. */
export const fillIn = (text: string, values: Values, asShown = (value: string) => value) =>
  text.replace(/\{\{(\w+)\}\}/g, (_, name) =>
    asShown(String((values as Record<string, unknown>)[name] ?? '')),
  )
