import { expect, test } from 'vitest'
import { draftOf, forgetDraft, keepDraft, lastDraft } from './draft'

const draft = (name: string) => {
  const values = { name, description: '', weeks: [] }
  return { start: values, values }
}

test('what was left unsaved of a program stays while another one is edited', () => {
  keepDraft('summer', draft('Verano'))
  keepDraft('winter', draft('Invierno'))
  keepDraft('summer', draft('Verano largo'))
  expect(lastDraft()).toEqual({ programId: 'summer', name: 'Verano largo' })
  forgetDraft('summer')
  expect([draftOf('summer'), lastDraft()]).toEqual([undefined, { programId: 'winter', name: 'Invierno' }])
})
