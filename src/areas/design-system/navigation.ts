import type { Component } from 'vue'
import { sessionKey } from '@/core/session'

export type SectionName = 'primitives' | 'elements' | 'components'

/** A page of a section. `name` identifies it in the drop-down list and in the session key. */
export interface Piece {
  name: string
  label: string
  view: Component
}

export const designSystem = sessionKey<SectionName>('designSystem')

/** The page that each section shows. */
export const shownPiece = {
  primitives: sessionKey<string>('primitives'),
  elements: sessionKey<string>('elements'),
  components: sessionKey<string>('components'),
}
