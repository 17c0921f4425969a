export interface LegalText {
  title: string
  sections: { heading: string; paragraphs: string[] }[]
}

/**
 * Builds a legal text. These texts are long and rarely read, so they are loaded with their page, and not with the other
 * texts.
 */
export const legalText = (title: string, ...sections: [heading: string, ...paragraphs: string[]][]) => ({
  title,
  sections: sections.map(([heading, ...paragraphs]) => ({ heading, paragraphs })),
})
