/**
 * Creates a data folder with a big business, for measurements and for trying things out: the sample data with 5,000
 * clients, 5,000 exercises, 500,000 planned tasks and 100,000 messages. This takes half a minute. The folder can be
 * copied.
 *
 *     node_modules/.bin/tsx bench/business.ts FOLDER
 *     DATA_DIR=FOLDER PORT=4000 node_modules/.bin/tsx server/run.ts
 *
 * The password of the sample accounts is "bench-password". `SIZE=2` doubles everything.
 */
import { pathToFileURL } from 'node:url'
import { beforeCommit } from '../server/areas/beforeCommit'
import { prepareDemo } from '../server/demo'
import { writeCalendar } from '../server/demo/calendars'
import { longConversation, writeConversation } from '../server/demo/chat'
import { clientId, daysFromNow, PROFESSIONAL } from '../server/demo/core'
import { openFiles } from '../server/http/files'
import { closeStore, db, openStore, transaction } from '../server/store/store'

export const PASSWORD = 'bench-password'

const CLIENTS = 5000
const EXERCISES = 5000
const MESSAGES_EACH = 20
/**
 * The number of weeks for which each client has tasks. `toCome` includes the current week. Together, these weeks
 * contain about a hundred tasks.
 */
const WEEKS = { behind: 10, toCome: 5 }

/** Calls `write` with each number from `from` up to `until`. Each transaction contains a hundred calls. */
const writeInBatches = (from: number, until: number, write: (index: number) => void) => {
  for (let next = from; next < until; next += 100)
    transaction(() => {
      for (let index = next; index < Math.min(next + 100, until); index++) write(index)
    })
}

const KINDS = ['con pausa', 'lenta', 'a una mano', 'en banco', 'con goma', 'explosiva', 'asistida']

const translated = (es: string, en: string) => ({ es, en, default: es })

/** Adds variants of the sample exercises, until there are `count` exercises. */
function writeVariants(count: number) {
  const known = db.Exercises.find({ team: PROFESSIONAL })
  writeInBatches(db.Exercises.count(), count, index => {
    const { _id, name, ...rest } = known[index % known.length]!
    const kind = `${KINDS[index % KINDS.length]} ${Math.floor(index / known.length)}`
    const { es, en } = name as Record<string, string>
    db.Exercises.insert({
      _id: `${_id}Variant${index}`,
      ...rest,
      name: translated(`${es} ${kind}`, `${en} ${kind}`),
    })
  })
}

export async function buildBusiness(folder: string, size = 1) {
  process.env.DEMO_CLIENTS = String(CLIENTS * size)
  openStore(folder, beforeCommit)
  try {
    await openFiles(folder)
    await prepareDemo(PASSWORD)
    writeVariants(EXERCISES * size)
    // Skips the first clients, because the sample data already has calendars and conversations for them.
    writeInBatches(3, CLIENTS * size, client => writeCalendar(client, WEEKS))
    writeInBatches(40, CLIENTS * size, client => {
      const partner = clientId(client)
      writeConversation(
        PROFESSIONAL,
        partner,
        longConversation(partner, MESSAGES_EACH),
        daysFromNow(-(client % 300) - 1),
      )
    })
    return { clients: db.Clients.count(), exercises: db.Exercises.count(), events: db.CalEvents.count() }
  } finally {
    closeStore()
  }
}

const [, script, folder] = process.argv
if (script && import.meta.url === pathToFileURL(script).href) {
  if (!folder) throw new Error('The first argument must be the folder to create')
  console.log(await buildBusiness(folder, Number(process.env.SIZE ?? 1)))
}
