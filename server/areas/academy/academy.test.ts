import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Course } from '@/both/contract/academy'
import { PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const openLessons = (courses: readonly Course[], id: string) =>
  courses.find(({ _id }) => _id === id)!.sessions.map(({ url }) => !!url)
const pay = (session: string) =>
  fetch(`${server.address}/express/checkout/${session}`, { method: 'POST', redirect: 'manual' })
const paid = () => db.CardMovements.find({ account: 'acct_platform' }).map(({ amount }) => amount)

it('sends the addresses of open lessons only, and refuses to complete a closed lesson', async () => {
  const { owner, client } = server
  const courses = await owner.call('getAllCourses')
  expect(openLessons(courses, 'course1')).toEqual([true, true, true])
  expect(openLessons(courses, 'course3')).toEqual([true, false, false])
  const [first, second] = db.AcademyCourses.findOne('course3')!.sessions
  expect(await codeOf(owner.call('completeVideo', second!.url, PROFESSIONAL))).toBe('lessonClosed')
  await owner.call('completeVideo', first!.url, PROFESSIONAL)
  await owner.call('completeVideo', first!.url, PROFESSIONAL)
  const { videoCourseCompleted } = db.Professionals.findOne(PROFESSIONAL)!.academyData!
  expect(videoCourseCompleted!.filter(url => url === first!.url)).toHaveLength(1)
  expect(await codeOf(client.call('getAllCourses'))).toBe('notAllowed')
})

it('charges the price of the catalogue once, even if the purchase is paid twice or in two windows', async () => {
  const { owner } = server
  const sessions = [
    await owner.call('createCheckoutSessionAcademy', 'course3'),
    await owner.call('createCheckoutSessionAcademy', 'course3'),
  ]
  for (const session of [sessions[0]!, ...sessions]) {
    const { status, headers } = await pay(session)
    expect([status, headers.get('location')]).toEqual([303, '/academy-home/compra-realizada?course=course3'])
  }
  expect(paid()).toEqual([1499])
  expect(openLessons(await owner.call('getAllCourses'), 'course3')).toEqual([true, true, true])
  expect(await codeOf(owner.call('createCheckoutSessionAcademy', 'course3'))).toBe('alreadyBought')

  await pay(await owner.call('createCheckoutSessionAcademy', 'all'))
  expect(paid()).toEqual([1499, 6999])
  const bought = db.Professionals.findOne(PROFESSIONAL)!.academyData!.academyCourses!.map(({ id }) => id)
  expect(bought.toSorted()).toEqual(db.AcademyCourses.find().map(({ _id }) => _id))
})

it('refuses to sell all courses together if the missing ones cost less one by one', async () => {
  const { owner } = server
  const own = (count: number) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, draft => {
        const academyCourses = db.AcademyCourses.find().map(({ _id }) => ({ id: _id }))
        draft.academyData = { academyCourses: academyCourses.slice(0, count) }
      }),
    )
  // Buying the missing courses one by one costs 84.96 € if the trainer has four courses, and 59.97 € if the trainer has
  // five. All courses together cost 69.99 €.
  own(4)
  const opened = await owner.call('createCheckoutSessionAcademy', 'all')
  own(5)
  expect(await codeOf(owner.call('createCheckoutSessionAcademy', 'all'))).toBe('packDearer')
  const before = paid()
  expect((await pay(opened)).headers.get('location')).toBe('/academy-home/pack')
  expect(paid()).toEqual(before)
})
