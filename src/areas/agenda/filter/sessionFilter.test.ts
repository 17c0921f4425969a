import { expect, it } from 'vitest'
import { compileSelector } from '@/both/selector'
import { noFilter, selectorOf } from './sessionFilter'

it('finds meetings in person, whether their mode is stored or not', () => {
  const isWanted = compileSelector(selectorOf({ ...noFilter(), modes: ['presential'] }, 'calEventProf'))
  const modes = [undefined, 'face2face', 'online']
  expect(modes.filter(sessionType => isWanted({ sessionType }))).toEqual([undefined, 'face2face'])
})

it('finds live sessions, whether their source is stored or not', () => {
  const filter = { ...noFilter(), modes: ['online' as const], sources: ['live' as const] }
  const isWanted = compileSelector(selectorOf(filter, 'liveSession'))
  const sources = [undefined, 'live', 'session']
  expect(sources.filter(source => isWanted({ sessionType: 'online', source }))).toEqual([undefined, 'live'])
})
