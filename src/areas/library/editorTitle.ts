/** Adds the item's name to the title, so that several open pages or tabs can be told apart. */
export const editorTitle = (words: string, name?: string) => [words, name].filter(Boolean).join(': ')
