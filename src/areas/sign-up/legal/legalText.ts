export interface LegalText {
  title: string
  sections: { heading: string; paragraphs: string[] }[]
}

/** Builds a legal text. Legal texts are long and rarely read, so each is loaded only with its page. */
export const legalText = (title: string, ...sections: [heading: string, ...paragraphs: string[]][]) => ({
  title,
  sections: sections.map(([heading, ...paragraphs]) => ({ heading, paragraphs })),
})
