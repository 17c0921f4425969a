import type { Component } from 'vue'
import { sessionKey } from '@/core/session'

export type SectionName = 'primitives' | 'elements' | 'components'

/** A piece of a section, under the name that its drop-down and its session key hold. */
export interface Piece {
  name: string
  label: string
  view: Component
}

export const designSystem = sessionKey<SectionName>('designSystem')

/** The piece that each section shows. */
export const shownPiece = {
  primitives: sessionKey<string>('primitives'),
  elements: sessionKey<string>('elements'),
  components: sessionKey<string>('components'),
}
