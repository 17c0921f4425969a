// `store.test.ts` runs this file as a process of its own. It writes pairs of documents and prints the number of each
// stored pair, until the process is killed.
import { writeSync } from 'node:fs'
import { db, openStore, transaction } from './store'

openStore(process.argv[2]!, () => {})
for (let n = 0; ; n++) {
  transaction(() => {
    db.Notes.insert({ _id: `left ${n}`, text: 'x'.repeat(5000) })
    db.Notes.insert({ _id: `right ${n}` })
    if (n) db.EmailRegister.remove(`only ${n - 1}`)
    db.EmailRegister.insert({ _id: `only ${n}` })
  })
  writeSync(1, `${n}\n`)
}
