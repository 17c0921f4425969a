import { expect, it } from 'vitest'
import type { Partner } from './conversations'
import { stableOrder } from './stableOrder'

const partner = (id: string, time: number, isUnread = false) =>
  ({ id, name: id, isUnread, conversation: { lastMessageDate: new Date(time) } }) as Partner

it('keeps a read conversation in its place until a new message arrives', () => {
  const inPlace = stableOrder()
  const order = (partners: Partner[], opened?: Partner) => inPlace(partners, opened).map(({ id }) => id)
  const [recent, older, read] = [partner('recent', 30), partner('older', 20), partner('news', 10)]
  expect(order([recent, partner('news', 10, true), older])).toEqual(['news', 'recent', 'older'])
  expect(order([recent, older, read])).toEqual(['news', 'recent', 'older'])
  expect(order([recent, older], read)).toEqual(['news', 'recent', 'older'])
  expect(order([recent, partner('older', 40), read])).toEqual(['news', 'older', 'recent'])
  expect(order([recent, older, partner('news', 25)])).toEqual(['recent', 'news', 'older'])
})
