import { expect, it } from 'vitest'
import { compileSelector } from '@/both/selector'
import { noFilter, selectorOf } from './sessionFilter'

it('finds meetings in person, whether their mode is stored or not', () => {
  const isWanted = compileSelector(selectorOf({ ...noFilter(), modes: ['presential'] }, 'calEventProf'))
  const modes = [undefined, 'face2face', 'online']
  expect(modes.filter(sessionType => isWanted({ sessionType }))).toEqual([undefined, 'face2face'])
})
