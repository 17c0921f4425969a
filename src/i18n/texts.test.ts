// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { computed } from 'vue'

const texts = {
  es: { frame: { BACK: 'Hola, <b>{{name}}</b>' } },
  en: { frame: { BACK: 'Hello, <b>{{name}}</b>' } },
}
/** Functions that send the server's response with the texts, by language. */
let respond: Record<string, () => void>

const fetchTexts = (address: string) =>
  new Promise<Response>(resolve => {
    const language = /(\w+)\.json$/.exec(address)![1]!
    const found = texts[language as keyof typeof texts]
    respond[language] = () => resolve(found ? Response.json(found) : new Response('', { status: 404 }))
  })

beforeEach(() => {
  respond = {}
  vi.resetModules()
  vi.stubGlobal('fetch', vi.fn(fetchTexts))
})
afterEach(() => vi.unstubAllGlobals())

const show = async (language: string) => {
  const i18n = await import('.')
  const switched = i18n.switchLanguage(language)
  respond[language]!()
  await switched
  return i18n
}

it('updates texts when the language changes, and loads each language once', async () => {
  const { t, switchLanguage } = await show('es')
  const greeting = computed(() => t('frame.BACK', { name: 'Ana' }))
  expect(greeting.value).toBe('Hola, <b>Ana</b>')
  await show('en')
  expect(greeting.value).toBe('Hello, <b>Ana</b>')
  await switchLanguage('es')
  expect(greeting.value).toBe('Hola, <b>Ana</b>')
  expect(fetch).toHaveBeenCalledTimes(2)
})

it('escapes values in HTML, and does not replace placeholders inside values', async () => {
  const { t, tHtml } = await show('es')
  expect(tHtml('frame.BACK', { name: '<i>{{name}}' })).toBe('Hola, <b>&lt;i&gt;{{name}}</b>')
  expect(t('frame.BACK', { name: '$t(frame.BACK)' })).toBe('Hola, <b>$t(frame.BACK)</b>')
})

it('keeps the language if the texts of the new one cannot be loaded', async () => {
  const { currentLanguage } = await show('es')
  await expect(show('fr')).rejects.toThrow('/texts/fr.json')
  expect(currentLanguage.value).toBe('es')
})

it.each([
  { choices: ['es', 'en'], arriving: ['en', 'es'], shown: 'en' },
  { choices: ['es', 'en'], arriving: ['es', 'en'], shown: 'en' },
  { choices: ['es', 'fr'], arriving: ['fr', 'es'], shown: 'es' },
])(
  'shows $shown if $choices are chosen and their texts arrive in the order $arriving',
  async ({ choices, arriving, shown }) => {
    const { currentLanguage, switchLanguage } = await import('.')
    const switches = choices.map(switchLanguage)
    for (const language of arriving) {
      respond[language]!()
      await switches[choices.indexOf(language)]!.catch(() => {})
    }
    expect(currentLanguage.value).toBe(shown)
  },
)

it('loads the texts for visitors first, then all others, and retries after a failure', async () => {
  const i18n = await import('.')
  i18n.loadVisitorTextsFirst()
  const switched = i18n.switchLanguage('es')
  respond.es!()
  await switched
  const late = computed(() => i18n.t('home.TODAY'))
  expect(late.value).toBe('home.TODAY')
  vi.mocked(fetch).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await expect(i18n.loadAllTexts()).rejects.toThrow('Could not load texts from /texts/es.json')
  vi.mocked(fetch).mockResolvedValueOnce(Response.json({ home: { TODAY: 'Hoy' } }))
  await Promise.all([i18n.loadAllTexts(), i18n.loadAllTexts()])
  expect(late.value).toBe('Hoy')
  const addresses = vi.mocked(fetch).mock.calls.map(([address]) => address)
  expect(addresses).toEqual(['/texts/door/es.json', '/texts/es.json', '/texts/es.json'])
})
