import { afterAll, beforeAll, expect, it } from 'vitest'
import type { FoodContent, FoodSearch } from '@/both/contract/foods'
import { PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

interface Written {
  name: string
  type?: FoodContent[6]
  energy?: string
  equivalences?: FoodContent[7]['default']
  measures?: FoodContent[7]['default']
}
const food = (
  language: string,
  { name, type = 'specific', energy = '100', equivalences = [], measures = [] }: Written,
): FoodContent => {
  const inLanguage = <T>(value: T) => ({ [language]: value, default: value })
  const portions = [inLanguage(equivalences), inLanguage(measures)] as const
  return [inLanguage(name), energy, '1', '2', '3.5', '', type, ...portions, '']
}
const portion = (optionName: string, optionValue: string) => ({ optionName, optionValue })

it('searches foods without accents, filters them by type and author, sorts them, and returns pages', async () => {
  const { owner } = server
  const names = async (search: Partial<FoodSearch>) => {
    const end = await owner.subscribe('allFood', { search: '', limit: 3, language: 'es', ...search })
    const found = owner.documents('Food').map(({ name }) => name.es)
    end()
    return [owner.counts.allFoodCount, ...found]
  }
  expect(await names({ search: 'pina' })).toEqual([3, 'Espinacas', 'Piña', 'Piña en su jugo'])
  expect(await names({ search: '(' })).toEqual([0])
  expect(await names({ type: 'generic', search: 'fruta' })).toEqual([2, 'Fruta fresca', 'Fruta seca'])
  const sort = { field: 'energy', descending: true } as const
  expect(await names({ type: 'specific', sort, limit: 1 })).toEqual([330, 'Aceite de coco'])
  const [all = 0, ...first] = await names({ search: 'arroz', limit: 2 })
  const rest = await names({ search: 'arroz', limit: 1000, skip: 2 })
  expect(rest).toHaveLength((all as number) - 2 + 1)
  expect(rest).not.toContain(first[0])
  const [byTeam = 0] = await names({ by: 'team' })
  const [byOwner = 0] = await names({ by: 'me' })
  expect(byTeam).toBeGreaterThan(byOwner as number)
})

it('stores measures for each language, and deletes them when the type of the food changes', async () => {
  const { owner } = server
  const cup = [portion('Cup', '240')]
  const taza = [portion('Taza', '240')]
  const { _id } = await owner.call(
    'addFood',
    ...food('es', { name: 'Caldo', measures: taza, equivalences: cup }),
  )
  const shown = food('en', { name: 'Caldo', measures: taza })
  await owner.call('updateFood', _id, ...food('en', { name: 'Broth', measures: cup }), shown)
  const measure = (optionName: string) => [{ optionName, optionValue: 240 }]
  expect(db.Food.findOne(_id)).toMatchObject({
    name: { es: 'Caldo', en: 'Broth', default: 'Caldo' },
    options: { es: measure('Taza'), en: measure('Cup'), default: measure('Taza') },
    energy: 100,
    protein: 3.5,
  })

  // An edit in one language also changes the amounts in the others, because clients read them in their own language.
  const large = [portion('Cup', '250'), portion('Bowl', '400')]
  const inEnglish = (measures: typeof cup) => food('en', { name: 'Broth', measures })
  await owner.call('updateFood', _id, ...inEnglish(large), inEnglish(cup))
  expect(db.Food.findOne(_id)!.options).toMatchObject({
    es: [
      { optionName: 'Taza', optionValue: 250 },
      { optionName: 'Bowl', optionValue: 400 },
    ],
  })
  await owner.call('updateFood', _id, ...inEnglish(cup), inEnglish(large))
  expect(db.Food.findOne(_id)!.options).toMatchObject({ es: measure('Taza'), default: measure('Taza') })

  const apple = [portion('Manzana', '105')]
  const before = food('es', { name: 'Caldo', measures: taza })
  await owner.call(
    'updateFood',
    _id,
    ...food('es', { name: 'Fruta', type: 'generic', equivalences: apple }),
    before,
  )
  const equivalence = [{ optionName: 'Manzana', optionValue: 105 }]
  expect(db.Food.findOne(_id)!.options).toEqual({ es: equivalence, default: equivalence })
})

it('changes the names of options in one language only, even if several options have the same grams', async () => {
  const { owner } = server
  const fruit = (language: string, ...names: string[]) => {
    const equivalences = names.map(name => portion(name, '150'))
    return food(language, { name: 'Fruta', type: 'generic', equivalences })
  }
  const { _id } = await owner.call('addFood', ...fruit('es', 'Manzana', 'Pera'))
  // To change a name, users delete the option and add it again, so it is the last one.
  await owner.call('updateFood', _id, ...fruit('en', 'Pera', 'Apple'), fruit('en', 'Manzana', 'Pera'))
  await owner.call('updateFood', _id, ...fruit('es', 'Manzana', 'Pera roja'), fruit('es', 'Pera', 'Manzana'))
  expect(db.Food.findOne(_id)!.options).toMatchObject({
    es: [{ optionName: 'Manzana' }, { optionName: 'Pera roja' }],
    en: [{ optionName: 'Apple' }, { optionName: 'Pera' }],
  })
})

it.each([
  ['generic', 'example.com/fruta', 'example.com/fruta'],
  ['generic', 'fru', ''],
  ['specific', 'fru', 'notALink'],
] as const)('saving a %s food with the link "%s" results in "%s"', async (type, link, result) => {
  const content = food('es', { name: 'Fruta', type }).with(9, link) as FoodContent
  const saved = server.owner.call('addFood', ...content)
  const stored = () => saved.then(({ _id }) => db.Food.findOne(_id)!.urlAlimento)
  expect(type === 'generic' ? await stored() : await codeOf(saved)).toBe(result)
})

it.each([
  ['a name', { name: ' ' }, 'nameless'],
  ['the energy', { name: 'Agua', energy: '' }, 'notANumber'],
  ['a number', { name: 'Agua', energy: 'mucha' }, 'notANumber'],
  ['the name of a measure', { name: 'Agua', measures: [portion('', '200')] }, 'nameless'],
  ['the grams of a measure', { name: 'Agua', measures: [portion('Vaso', '')] }, 'notANumber'],
])('refuses a food without %s', async (_, written, code) => {
  expect(await codeOf(server.owner.call('addFood', ...food('es', written)))).toBe(code)
})

it('edits an older food that lacks values and a link, and stores numbers as text', async () => {
  const { owner } = server
  const { _id } = await owner.call('addFood', ...food('es', { name: 'Horchata' }))
  const options = [{ optionName: 'Vaso', optionValue: '' }]
  transaction(() =>
    db.Food.change(_id, older => {
      Object.assign(older, { energy: '', fat: '1.0', options })
      delete older.urlAlimento
    }),
  )
  const before = food('es', { name: 'Horchata', energy: '', measures: [portion('Vaso', '')] })
  const after = food('es', { name: 'Horchata', energy: '80', measures: [portion('Vaso', '200')] })
  await owner.call('updateFood', _id, ...(after.with(2, '2').with(9, 'example.com') as FoodContent), before)
  expect(db.Food.findOne(_id)).toMatchObject({
    energy: 80,
    fat: 2,
    urlAlimento: 'example.com',
    options: { es: [{ optionName: 'Vaso', optionValue: 200 }] },
  })
})

it('submits a collaborator’s food for approval, and keeps all its languages', async () => {
  const { owner, collaborator } = server
  transaction(() =>
    db.Professionals.change(
      PROFESSIONAL,
      ({ preferences }) => void (preferences!.colab!.validateContent = true),
    ),
  )
  const { _id, waits } = await collaborator.call(
    'addFoodToValidate',
    ...food('es', { name: 'Kéfir de cabra' }),
  )
  expect([waits, db.Food.findOne(_id)]).toEqual([true, undefined])
  const shown = food('en', { name: 'Kéfir de cabra' })
  await owner.call('updateFoodToValidate', _id, ...food('en', { name: 'Goat’s kefir' }), shown)
  await owner.call('validateFood', _id, db.ItemsToValidate.findOne(_id)!.handedInAt)
  expect(db.Food.findOne(_id)).toMatchObject({
    name: { es: 'Kéfir de cabra', en: 'Goat’s kefir' },
    type: 'specific',
    ownerName: 'Diego Navarro',
    team: PROFESSIONAL,
  })
})

it('searches 5,000 foods within 100 ms after each letter', async () => {
  const { owner } = server
  const sample = db.Food.findOne({ type: 'specific' })!
  transaction(() => {
    for (let at = 0; at < 5000; at++)
      db.Food.insert({ ...sample, _id: `many${at}`, name: { es: `Sémola ${at}`, default: `Sémola ${at}` } })
  })
  const timeOf = async (search: string) => {
    const begin = performance.now()
    const end = await owner.subscribe('allFood', {
      search,
      limit: 15,
      language: 'es',
      sort: { field: 'energy', descending: true },
    })
    const time = performance.now() - begin
    end()
    return time
  }
  // Only this search sorts the new foods, so only this search may be slow. The other searches use the sorted list.
  await timeOf('')
  for (const search of ['s', 'se', 'sem', 'semo']) {
    // Tries three times, because other processes can delay a search on a busy computer.
    const times = [await timeOf(search), await timeOf(search), await timeOf(search)]
    expect(Math.min(...times)).toBeLessThan(100)
  }
})
