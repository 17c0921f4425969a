import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { daysAfter } from '@/both/days'
import { CLIENT, clientId, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { dayIn, zoneOf } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('sorts shared results by time, and shows the other results only to trainers', async () => {
  const { owner, client, stranger } = server
  const asked = { calEventsCommunityId: 'samplePostProgram', type: 'workout' } as const
  const mine = {
    ...db.CalEvents.findOne({ calEventCommunityOrigin: 'samplePostProgram' })!,
    clientId: CLIENT,
  }
  const time = { hours: 0, minutes: 0, seconds: 4 }
  const nothing = { rpe: 1, time, compliance: 0 }
  transaction(() => {
    db.CalEvents.insert({ ...mine, _id: 'mine', shareWithGroup: false })
    const workout = { ...mine.workout!, resultGeneral: nothing }
    db.CalEvents.insert({ ...mine, _id: 'nothing', clientId: clientId(3), workout, shareWithGroup: true })
  })
  const [ofClient, ofOwner] = await Promise.all(
    [client, owner].map(who => who.call('getResultsCommunityGroupEvent', asked)),
  )
  const idsIn = (results: typeof ofClient) => results!.allCalEvents.map(({ clientId: id }) => id)
  expect(idsIn(ofClient)).toEqual([clientId(5), clientId(2), clientId(3)])
  expect(ofClient!.average).toMatchObject({ time: { hours: 0, minutes: 40, seconds: 0 }, rpe: 7.5 })
  expect(idsIn(ofOwner).sort()).toEqual([0, 2, 3, 5, 8].map(clientId))
  expect(await codeOf(stranger.call('getResultsCommunityGroupEvent', asked))).toBe('notFound')
})

it('adds a shared workout to the calendars of all members, on the chosen day in every time zone', async () => {
  const { owner, client } = server
  const { userId } = db.Clients.findOne(CLIENT)!
  transaction(() => {
    const use = { userId: userId!, createdAt: new Date(), timeZone: 'Pacific/Auckland' }
    for (const { _id } of db.Activity.find({ userId })) db.Activity.remove(_id)
    db.Activity.insert({ ...db.Activity.findOne()!, _id: 'far', ...use })
  })
  expect(zoneOf(userId)).toBe('Pacific/Auckland')
  const day = daysAfter(dayIn('Europe/Madrid'), 1)
  const workout = db.Workouts.findOne({ owner: PROFESSIONAL })!
  const share = (who: typeof owner) =>
    codeOf(
      who.call('addCalEventCommunity', {
        type: 'workout',
        groupId: 'sampleGroupAll',
        comment: '',
        workoutOnly: true,
        addToCalendar: true,
        calEvent: { _id: workout._id, day },
      }),
    )
  expect(await share(client)).toBe('notAllowed')
  expect(await share(owner)).toBe('done')
  const post = db.CalEventsCommunity.findOne({ 'workout._id': workout._id, day })!
  const planned = () => db.CalEvents.find({ calEventCommunityOrigin: post._id })
  await vi.waitFor(() => expect(planned().length).toBeGreaterThan(20))
  expect(new Set(planned().map(event => event.day))).toEqual(new Set([day]))
  const own = await client.call('calEventByClientFromCommunity', {
    groupId: 'sampleGroupAll',
    calEventOrigin: post._id,
  })
  expect(own).toMatchObject({ completed: false, type: 'workout' })

  // A client who joins the group before the planned day gets the workout, too.
  const { _id: clientId } = db.Clients.findOne({ 'subscriptionData.archived': true })!
  transaction(() => db.Clients.change(clientId, draft => (draft.subscriptionData.archived = false)))
  await vi.waitFor(() => expect(planned().filter(event => event.clientId === clientId)).toHaveLength(1))

  // When the post is deleted, its events are removed from the calendars. Only the completed event stays.
  transaction(() => db.CalEvents.change(own!._id, event => void (event.completed = true)))
  const place = { _idCalEventCommunity: post._id, _groupId: post.groupId }
  await owner.call('removeCalEventCommunity', place)
  const left = () => planned().flatMap(({ _id, removed }) => (removed ? [] : _id))
  await vi.waitFor(() => expect(left()).toEqual([own!._id]))
})
