import type { Component } from 'vue'
import { sessionKey } from '@/core/session'

export type SectionName = 'primitives' | 'elements' | 'components'

/** A page of the design system. `name` is its id, `label` its title. */
export interface Piece {
  name: string
  label: string
  view: Component
}

export const designSystem = sessionKey<SectionName>('designSystem')

/** For each section, the `name` of the open page. */
export const shownPiece = {
  primitives: sessionKey<string>('primitives'),
  elements: sessionKey<string>('elements'),
  components: sessionKey<string>('components'),
}
