// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { useTexts } from '@/i18n/testing'
import { closeDialog, KitDialog, openDialog } from '../dialogs'
import { FormButtons, useOpenedDocument } from '.'

const stored = ref<{ [id: string]: { name: string } }>({})
const opened = ref('')

/** A page that shows a document and edits it in a dialog. */
const Page = defineComponent(() => {
  const thing = useOpenedDocument(
    () => opened.value,
    id => stored.value[id],
  )
  const editor = () => h(KitDialog, { id: 'sampleLong' }, () => h(FormButtons))
  return () => (thing.value ? [h('h1', thing.value.name), editor()] : h('h1', 'Nothing here'))
})

const shown = () => screen.getByRole('heading', { level: 1, hidden: true }).textContent
const become = async (things: object) => {
  Object.assign(stored, { value: things })
  await nextTick()
}

beforeAll(() => useTexts('es'))
beforeEach(async () => {
  opened.value = 'a'
  await become({ a: { name: 'Plan A' }, b: { name: 'Plan B' } })
  render(Page)
})
afterEach(cleanup)

it('shows the last version of a deleted document while a form is open, with a notice', async () => {
  openDialog('sampleLong')
  await become({ a: { name: 'Plan A2' } })
  await become({})
  expect(shown()).toBe('Plan A2')
  expect(screen.getByRole('status').textContent).toContain('«Plan A2»')
  await closeDialog('sampleLong')
  await nextTick()
  expect(shown()).toBe('Nothing here')
})

it('shows the next document when it is opened, and removes a deleted one at once if no form is open', async () => {
  openDialog('sampleLong')
  await become({ b: { name: 'Plan B' } })
  opened.value = 'b'
  await nextTick()
  expect([shown(), screen.queryByRole('status')]).toEqual(['Plan B', null])
  await closeDialog('sampleLong')
  await become({})
  expect(shown()).toBe('Nothing here')
})
