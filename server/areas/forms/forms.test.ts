import { afterAll, beforeAll, expect, it } from 'vitest'
import type { EditedCalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { runDueWork } from '../../work/dueWork'
import { sendAutomaticForms } from './givenForms'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const form = (name: string, ...questions: string[]) => ({
  name,
  automatic: false,
  questions: (questions.length ? questions : ['¿Qué tal?']).map(question => ({ question })),
})
const personal = (): Client['personalData'] => db.Clients.findOne(CLIENT)!.personalData

it('refuses a second form of a trainer with the same name, and finds a free name for copies', async () => {
  const { owner, collaborator, stranger } = server
  const { _id } = await owner.call('addFormQuestions', form(' Viajes ', 'a', 'a', 'b'))
  const expectNameTaken = (answer: Promise<unknown>) =>
    expect(codeOf(answer)).resolves.toBe('form-already-exists')
  await expectNameTaken(owner.call('addFormQuestions', form('VIAJES')))
  await collaborator.call('addFormQuestions', form('Viajes'))
  const other = await owner.call('addFormQuestions', form('Otro'))
  await expectNameTaken(owner.call('updateForm', { ...form('viajes'), _id: other._id }))
  await owner.call('updateForm', { ...form('viajes'), _id })

  const copies = [await owner.call('duplicateForm', _id), await owner.call('duplicateForm', _id)]
  expect(copies.map(id => db.Forms.findOne(id)!.name)).toEqual(['viajes - copia', 'viajes - copia 2'])
  await owner.call('deleteForm', copies[0]!)
  expect(db.Forms.findOne(await owner.call('duplicateForm', _id))!.name).toBe('viajes - copia')
  expect(await codeOf(collaborator.call('deleteForm', _id))).toBe('notAllowed')
  expect(await codeOf(stranger.call('deleteForm', _id))).toBe('notFound')
})

it('lets only collaborators with permission send a form to many clients', async () => {
  const { collaborator } = server
  const allow = (addForms: boolean) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, owner => Object.assign(owner.preferences!.colab!, { addForms })),
    )
  const { _id } = db.Forms.findOne({ name: 'Revisión del mes' })!
  const send = () =>
    codeOf(
      collaborator.call('assignMassiveEvents', {
        typeEvent: 'formulario',
        event: { _id },
        selectedClients: [CLIENT],
        allClientsCheck: false,
        filterTags: [],
        assignAndOr: 'or',
      }),
    )
  allow(false)
  expect(await send()).toBe('notAllowed')
  allow(true)
  expect(await send()).toBe('done')
  expect(personal().forms!.at(-1)).toMatchObject({ name: 'Revisión del mes', formCompleted: false })
})

it('sends new clients the automatic forms, the first one as the initial form', () => {
  const clientId = transaction(() => {
    const _id = db.Clients.insert({
      personalData: { name: 'Nueva' },
      subscriptionData: { professionalId: PROFESSIONAL },
    })
    db.Forms.change(db.Forms.findOne({ name: 'Revisión del mes' })!._id, draft => (draft.automatic = true))
    sendAutomaticForms(_id, PROFESSIONAL)
    return _id
  })
  const { initialForm, initialFormCompleted, forms } = db.Clients.findOne(clientId)!.personalData
  expect([initialForm!.length, initialFormCompleted]).toEqual([4, false])
  expect(forms).toMatchObject([{ name: 'Revisión del mes', formCompleted: false }])
})

it('stores answers only once, and keeps the questions that were sent', async () => {
  const { client, owner } = server
  const pending = personal().forms!.findLast(({ formCompleted }) => !formCompleted)!
  const { id = '', formId } = pending
  const answers = [{ question: 'Changed', answer: 'Bien' }, { question: '' }]
  await client.call('sendCompletedForm', CLIENT, { id, formId, questions: answers })
  const stored = personal().forms!.find(({ id }) => id === pending.id)!
  expect(stored.questions!.map(({ answer }) => answer)).toEqual(['Bien', '', ''])
  expect(stored).toMatchObject({ formCompleted: true, questions: [pending.questions![0], {}, {}] })
  expect(stored.formCompletedDate! > pending.formCompletedDate!).toBe(true)
  const again = client.call('sendCompletedForm', CLIENT, { id: pending.id!, questions: [] })
  expect(await codeOf(again)).toBe('formAnswered')
  expect(await codeOf(client.call('sendCompletedInitialForm', CLIENT, []))).toBe('formAnswered')

  transaction(() =>
    db.Clients.change(CLIENT, ({ personalData }) => {
      personalData.initialFormCompleted = false
    }),
  )
  await client.call('sendCompletedInitialForm', CLIENT, [{ question: '', answer: 'Al marisco' }])
  const [first, other] = db.RecentTasks.find({ clientId: CLIENT }).toReversed()
  expect([first, other]).toMatchObject([
    { type: 'initialForm' },
    { type: 'programForm', title: pending.name },
  ])

  await owner.call('sendCompletedFormFromPT', CLIENT, { name: 'En persona', questions: answers })
  expect(personal().forms!.at(-1)).toMatchObject({ id: 'private', name: 'En persona', formCompleted: true })
})

type Event = Partial<EditedCalEvent>
it.each<[string, (id: string, change: (fields: Event) => Promise<void>, other: string) => unknown, string[]]>(
  [
    ['deleted', id => server.owner.call('removeEventToClient', { _id: id }), ['A: Sí']],
    ['postponed', (_id, change) => change({ date: new Date(Date.now() + 24 * 3_600_000) }), ['A: Sí']],
    ['given another form', (_id, change, other) => change({ formId: other }), ['A: Sí', 'B: open']],
    [
      'postponed and moved back with edited questions',
      async (id, change) => {
        const { formId, date } = db.CalEvents.findOne(id)!
        await change({ date: new Date(Date.now() + 24 * 3_600_000) })
        const { _id, name } = db.Forms.findOne(formId!)!
        await server.owner.call('updateForm', { ...form(name, '¿Duermes bien?', '¿Fumas?'), _id })
        await change({ date })
      },
      ['A: Sí'],
    ],
  ],
)(
  'keeps answers that arrive after their event was %s, and still sends the event’s present form',
  async (what, act, left) => {
    const { client, owner } = server
    const [sentForm, other] = [
      await owner.call('addFormQuestions', form(`A ${what}`, '¿Fumas?')),
      await owner.call('addFormQuestions', form(`B ${what}`, '¿Tienes dolor?')),
    ]
    const task = { clientId: CLIENT, type: 'programForm', title: 'Formulario', date: new Date() } as const
    const id = await owner.call('addEventToClient', { ...task, formId: sentForm._id })
    runDueWork()
    const change = async (fields: Event) => {
      const start = db.CalEvents.findOne(id)!
      await owner.call('updateEventToClient', { ...start, ...fields }, id, start)
      runDueWork()
    }
    await act(id, change, other._id)

    const answers = {
      id,
      formId: sentForm._id,
      name: sentForm.name,
      questions: [{ question: '¿Fumas?', answer: 'Sí' }],
    }
    await client.call('sendCompletedForm', CLIENT, answers)
    expect(await codeOf(client.call('sendCompletedForm', CLIENT, answers))).toBe('formAnswered')
    const found = personal().forms!.filter(({ name }) => name?.endsWith(` ${what}`))
    const shown = found.map(({ name, questions, formCompleted }) =>
      [name![0], formCompleted ? questions![0]!.answer : 'open'].join(': '),
    )
    expect(shown.toSorted()).toEqual(left)
    expect(found.map(({ questions }) => questions)).toContainEqual(answers.questions)
    expect(db.CalEvents.findOne(id)!.completed).toBe(what.startsWith('postponed'))
  },
)

it('sends a second form when an answered event gets another form, and keeps the first answers', async () => {
  const { client, owner } = server
  const [first, second] = db.Forms.find({ owner: PROFESSIONAL, removed: { $ne: true } })
  const task = { clientId: CLIENT, type: 'programForm', title: 'Formulario', date: new Date() } as const
  const id = await owner.call('addEventToClient', { ...task, formId: first!._id })
  runDueWork()
  await client.call('sendCompletedForm', CLIENT, { id, formId: first!._id, questions: [] })
  const start = db.CalEvents.findOne(id)!
  await owner.call('updateEventToClient', { ...start, formId: second!._id }, id, start)
  runDueWork()
  const found = personal().forms!.filter(form => form.id!.startsWith(id))
  expect(found).toMatchObject([
    { formId: first!._id, formCompleted: true },
    { id, formId: second!._id, formCompleted: false },
  ])
})
