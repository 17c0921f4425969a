import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { contentOf } from '../http/files'
import { clearLocation } from '../http/photoLocation'
import { db } from '../store/store'
import { now } from '../time/clock'
import { onDue, schedule } from '../work/dueWork'

onDue<string>('clearLocation', id => {
  const path = contentOf(id, 'original')
  if (!existsSync(path)) return
  const content = readFileSync(path)
  // Overwrites the file in place. If the server stops meanwhile, the photo is complete, and this work is done again.
  if (clearLocation(content)) writeFileSync(path, content, { flag: 'r+' })
})

/** The types of files that are no photos. */
const OTHER_FILES = /^(audio|text|video)\/|pdf|svg/

/**
 * Removes the location from photos that earlier versions of the application have stored. Plans one file per second, so
 * that the server stays fast.
 */
export function clearLocations() {
  const files = [...db.Images.find(), ...db.Documents.find()].filter(({ type }) => !OTHER_FILES.test(type))
  for (const [second, { _id }] of files.entries())
    schedule({ kind: 'clearLocation', key: _id, at: new Date(now().getTime() + second * 1000), payload: _id })
}
