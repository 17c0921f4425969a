/** Pages, windows and tabs that edit something are told apart by its name. */
export const editorTitle = (words: string, name?: string) => [words, name].filter(Boolean).join(': ')
