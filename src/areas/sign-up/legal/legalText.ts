export interface LegalText {
  title: string
  sections: { heading: string; paragraphs: string[] }[]
}

/** Long texts that hardly anybody opens: they come with their page, not with the words of all others. */
export const legalText = (title: string, ...sections: [heading: string, ...paragraphs: string[]][]) => ({
  title,
  sections: sections.map(([heading, ...paragraphs]) => ({ heading, paragraphs })),
})
