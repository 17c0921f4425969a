import { expect, test } from 'vitest'
import { byName } from './byName'

const named = (...names: string[]) => names.map(name => ({ name }))

test('finds words in names, ignoring accents and case, and keeps the list sorted when it changes', () => {
  const search = byName(({ name }: { name: string }) => name)
  const names = (...asked: Parameters<typeof search>) => search(...asked).found.map(({ name }) => name)
  const foods = named('Zumo', 'Ñame', 'Plátano (maduro)', 'Álamo', 'nuez', 'Pan 100%')
  expect(names(foods)).toEqual(['Álamo', 'nuez', 'Ñame', 'Pan 100%', 'Plátano (maduro)', 'Zumo'])
  expect(names(foods, { search: ' MADURO plat' })).toEqual(['Plátano (maduro)'])
  expect(names(foods, { search: '.*' })).toEqual([])
  expect(search(foods, { search: 'a', limit: 2, matches: ({ name }) => name !== 'Álamo' })).toEqual({
    found: named('Ñame', 'Pan 100%'),
    count: 3,
  })
  const changed = [...foods.slice(1), ...named('Aceite')]
  expect(names(changed)).toEqual(['Aceite', 'Álamo', 'nuez', 'Ñame', 'Pan 100%', 'Plátano (maduro)'])
})
