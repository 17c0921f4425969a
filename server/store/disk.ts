import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'

/** Without a text, the document is gone. */
type Saved = { collection: string; id: string; text?: string }
type Row = { collection: string; id: string; document: string }
export type Disk = ReturnType<typeof openDisk>

export class FolderInUse extends Error {}

/** The documents as texts, in the order in which they were first written. */
export function openDisk(folder: string) {
  mkdirSync(folder, { recursive: true })
  const database = lockedDatabase(folder)
  const write = database.prepare(`INSERT INTO documents (collection, id, document) VALUES (?, ?, ?)
    ON CONFLICT (collection, id) DO UPDATE SET document = excluded.document`)
  const erase = database.prepare('DELETE FROM documents WHERE collection = ? AND id = ?')
  const save = database.transaction((changed: Saved[]) => {
    for (const { collection, id, text } of changed) {
      if (text === undefined) erase.run(collection, id)
      else write.run(collection, id, text)
    }
  })
  return {
    documents: () => database.prepare('SELECT * FROM documents ORDER BY rowid').iterate() as Iterable<Row>,
    /** All of it or nothing. */
    save: (changed: Saved[]) => void save(changed),
    close() {
      // Closing alone would keep the lock until the statements are collected as garbage.
      database.exec('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM documents')
      database.close()
    },
  }
}

function lockedDatabase(folder: string) {
  const database = new Database(join(folder, 'store.db'))
  try {
    // The operating system gives this lock back however the process ends.
    database.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL')
    database.exec(`CREATE TABLE IF NOT EXISTS documents
      (collection TEXT NOT NULL, id TEXT NOT NULL, document TEXT NOT NULL, PRIMARY KEY (collection, id))`)
    database.exec('BEGIN IMMEDIATE; COMMIT')
    return database
  } catch (error) {
    database.close()
    if (!/locked|busy/i.test(String(error))) throw error
    throw new FolderInUse(`Another server is using the data folder ${folder}`)
  }
}
