import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'libsql'
import { expect, test } from 'vitest'
import { FIRST_MOMENT, LAST_MOMENT } from '@/both/bounds'
import { DateOutOfRange, closeStore, db, openStore, transaction } from '../store/store'
import { now, setNow } from '../time/clock'
import { correctFarDates } from './farDates'

test('corrects stored dates that are out of range, and refuses new ones', () => {
  const folder = mkdtempSync(join(tmpdir(), 'dates-'))
  openStore(folder, () => {})
  const usual = new Date('2027-01-31T10:00Z')
  const dates = (...at: Date[]) => ({ at }) as object
  transaction(() => db.EmailRegister.insert({ _id: 'a', checks: [{ date: usual }], ...dates(usual) }))
  closeStore()
  const disk = new Database(join(folder, 'store.db'))
  const far = [8.64e15, -8.64e15, +LAST_MOMENT + 1, +usual].map(time => `{"$date":${time}}`)
  const text = `{"_id":"a","checks":[{"date":{"$date":null}}],"at":[${far}],"born":{"$date":null}}`
  disk.prepare('UPDATE documents SET text = ?').run(text)
  disk.close()
  openStore(folder, () => {})
  setNow(usual)
  transaction(() => db.EmailRegister.change('a', draft => (draft.name = 'still to be changed')))
  transaction(correctFarDates)
  const { checks } = db.EmailRegister.findOne('a') as unknown as { checks: { date: Date }[] }
  expect(+now() - +checks[0]!.date).toBeLessThan(60_000)
  expect(db.EmailRegister.findOne('a')).toMatchObject({
    at: [LAST_MOMENT, FIRST_MOMENT, LAST_MOMENT, usual],
  })
  const store = (date: Date) => () => transaction(() => db.EmailRegister.insert(dates(date)))
  expect(store(new Date(+LAST_MOMENT + 1))).toThrow(DateOutOfRange)
  expect(store(LAST_MOMENT)).not.toThrow()
  setNow(null)
  closeStore()
  rmSync(folder, { recursive: true })
})
