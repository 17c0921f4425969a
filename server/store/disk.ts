/**
 * The SQLite file of the store, which only `store.ts` uses. Every document has a place: a number that counts up in the
 * order in which documents were first written. The table `documents` holds the documents as text. `entries` holds the
 * collection, the id and the indexed values of each document, so that the server can start without reading the
 * documents themselves, which are about 95 % of the data. `briefs` holds documents without their long fields, for
 * lists.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'
import type { IndexValue } from './keys'

/** One row of the table `entries`. `keys` are the index values of the document, as JSON. */
export type Entry = [place: number, collection: string, id: string, keys: string]
/** Many rows of the table `entries`, as one list for each column. */
type EntryColumns = [places: number[], collections: string[], ids: string[], keys: IndexValue[][][]]
/**
 * A document to write. Without `text`, the document is deleted. If the document has long fields, `without` is its text
 * without these fields.
 */
type DocumentWrite = { entry: Entry; text?: string; without?: Brief }
/** The text of a document without its long fields, for the table `briefs`. `fields` names those fields. */
type Brief = { fields: readonly string[]; text: string }
export type Disk = ReturnType<typeof openDisk>

export class FolderInUse extends Error {}

/**
 * Opens the SQLite file of a folder. Creates the folder and the file if they are missing. Throws `FolderInUse` if
 * another server has the folder open.
 */
export function openDisk(folder: string, isForTests: boolean) {
  mkdirSync(folder, { recursive: true })
  const database = lockedDatabase(folder, isForTests)
  const writeDocument = database.prepare('INSERT OR REPLACE INTO documents VALUES (?, ?)')
  const writeEntry = database.prepare('INSERT OR REPLACE INTO entries VALUES (?, ?, ?, ?)')
  const deleteStatements = ['documents', 'entries', 'briefs'].map(table =>
    database.prepare(`DELETE FROM ${table} WHERE place = ?`),
  )
  const writeBrief = database.prepare('INSERT OR REPLACE INTO briefs VALUES (?, ?, ?)')
  const atPlaces = 'WHERE documents.place IN (SELECT value FROM json_each(?))'
  const read = database.prepare(`SELECT place, text FROM documents ${atPlaces}`)
  const measure = database.prepare(`SELECT total(octet_length(text)) FROM documents ${atPlaces}`)
  const write = ({ entry, text, without }: DocumentWrite) => {
    if (text === undefined) for (const statement of deleteStatements) statement.run(entry[0])
    else {
      writeDocument.run(entry[0], text)
      writeEntry.run(...entry)
      if (without) writeBrief.run(entry[0], JSON.stringify(without.fields), without.text)
    }
  }
  return {
    entries: () => readEntries(database),
    texts: (places: readonly number[], without: readonly string[] = []) =>
      (without.length
        ? readBriefs(database, places, without)
        : read.raw().iterate(JSON.stringify(places))) as Iterable<[place: number, text: string]>,
    /** Returns the total size of the documents at these `places` in bytes, without reading the documents. */
    length: (places: readonly number[]) => (measure.raw().get(JSON.stringify(places)) as [number])[0],
    findByText: (patterns: readonly string[]) =>
      database
        .prepare(
          `SELECT collection, id FROM entries JOIN documents USING (place)
          WHERE ${patterns.map(() => 'text GLOB ?').join(' OR ')}`,
        )
        .raw()
        .all(...patterns),
    renewKeys: (
      paths: ReadonlyMap<string, readonly string[]>,
      keysOf: (collection: string, text: string) => string,
    ) => renewKeys(database, paths, keysOf),
    /** Saves all changes, or none if an error occurs. */
    save: (changed: DocumentWrite[]) => saveAll(database, () => changed.forEach(write)),
    close() {
      // Releases the lock of the file. `close` alone would keep the lock until the prepared statements are
      // garbage-collected.
      database.exec(
        'PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM documents LIMIT 1',
      )
      database.close()
    },
  }
}

/**
 * Saves everything that `work` writes, or nothing if an error occurs. If the disk is full, SQLite undoes the writes
 * itself. Another `ROLLBACK` would then fail, and hide the reason.
 */
function saveAll(database: Database.Database, work: () => void) {
  database.exec('BEGIN')
  try {
    work()
    database.exec('COMMIT')
  } catch (error) {
    if (database.inTransaction) database.exec('ROLLBACK')
    throw error
  }
}

/**
 * Reads documents without the given `fields`. If the table `briefs` contains the text of a document without these
 * fields, uses this text. Otherwise, SQLite removes the fields from the full text.
 */
function readBriefs(database: Database.Database, places: readonly number[], fields: readonly string[]) {
  const rest = fields.reduce((text, field) => `json_remove(${text}, '$.${field}')`, 'documents.text')
  return database
    .prepare(
      `SELECT documents.place, coalesce(briefs.text, ${rest}) FROM documents
      LEFT JOIN briefs ON briefs.place = documents.place AND briefs.without = ?
      WHERE documents.place IN (SELECT value FROM json_each(?))`,
    )
    .raw()
    .iterate(JSON.stringify(fields), JSON.stringify(places))
}

/** Reads thousands of entries at once, as a list for each column. Reading row by row takes 1.5 times as long. */
function* readEntries(database: Database.Database) {
  const some =
    database.prepare(`SELECT json_group_array(place), json_group_array(collection), json_group_array(id),
    '[' || group_concat(keys) || ']' FROM (SELECT * FROM entries WHERE place > ? ORDER BY place LIMIT 2000)`)
  const next = (after: number) =>
    (some.raw().get(after) as string[]).map(list => JSON.parse(list ?? '[]')) as EntryColumns
  for (let lists = next(0); lists[0].length; lists = next(lists[0].at(-1)!)) yield lists
}

/** Updates the stored index values of collections whose list of indexed paths has changed since the last start. */
function renewKeys(
  database: Database.Database,
  paths: ReadonlyMap<string, readonly string[]>,
  keysOf: (collection: string, text: string) => string,
) {
  const known = new Map(database.prepare('SELECT * FROM indexed').raw().all() as [string, string][])
  const changed = [...paths]
    .map(([name, indexedPaths]) => [name, JSON.stringify(indexedPaths)] as const)
    .filter(([name, pathsText]) => known.get(name) !== pathsText)
  if (!changed.length) return
  const enter = database.prepare('UPDATE entries SET keys = ? WHERE place = ?')
  const writeIndexed = database.prepare('INSERT OR REPLACE INTO indexed VALUES (?, ?)')
  const some = database.prepare(`SELECT place, collection, text FROM entries JOIN documents USING (place)
    WHERE place > ? AND collection IN (SELECT value FROM json_each(?)) ORDER BY place LIMIT 1000`)
  saveAll(database, () => {
    const next = (after: number) =>
      some.raw().all(after, JSON.stringify(changed.map(([name]) => name))) as [number, string, string][]
    for (let rows = next(0); rows.length; rows = next(rows.at(-1)![0])) {
      for (const [place, collection, text] of rows) enter.run(keysOf(collection, text), place)
    }
    for (const each of changed) writeIndexed.run(...each)
  })
}

const TABLES = `
  CREATE TABLE IF NOT EXISTS documents (place INTEGER PRIMARY KEY, text TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS briefs (place INTEGER PRIMARY KEY, without TEXT NOT NULL, text TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS entries
    (place INTEGER PRIMARY KEY, collection TEXT NOT NULL, id TEXT NOT NULL, keys TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS indexed (collection TEXT PRIMARY KEY, paths TEXT NOT NULL);`

/**
 * Converts the file of an earlier version of the application, in which the table `documents` also contained the columns
 * of `entries`.
 */
const MIGRATION = `
  ALTER TABLE documents RENAME TO whole;
  ${TABLES}
  INSERT INTO documents SELECT rowid, document FROM whole;
  INSERT INTO entries SELECT rowid, collection, id, '[]' FROM whole;
  DROP TABLE whole;`

function lockedDatabase(folder: string, isForTests: boolean) {
  const database = new Database(join(folder, 'store.db'))
  try {
    // The operating system releases the exclusive lock even if the process is killed. With `synchronous = FULL`, a
    // write takes 0.2 ms longer, but survives a power cut once it is confirmed. Tests write a lot, and do not need
    // that.
    const durability = isForTests ? 'OFF' : 'FULL'
    database.exec(
      `PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = ${durability}`,
    )
    database.exec('BEGIN IMMEDIATE')
    const isOldFormat = database
      .prepare(`SELECT 1 FROM pragma_table_info('documents') WHERE name = 'collection'`)
      .get()
    database.exec(`${isOldFormat ? MIGRATION : TABLES} COMMIT`)
    return database
  } catch (error) {
    database.close()
    if (!/locked|busy/i.test(String(error))) throw error
    throw new FolderInUse(`Another server is using the data folder ${folder}`)
  }
}
