/** Adds the item's name to the title, so that the user can distinguish several open tabs. */
export const editorTitle = (words: string, name?: string) => [words, name].filter(Boolean).join(': ')
