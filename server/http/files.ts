/**
 * Stores files in the data folder. Each file has a document in a collection such as `Images`, and one file on the disk
 * for each version: the original and, for pictures, a thumbnail. `fileAccess.ts` decides who may open a file, and when
 * it is deleted.
 */
import { randomBytes } from 'node:crypto'
import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { open, readFile, rename, stat, writeFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { FileCollectionName } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { now } from '../time/clock'
import { settings } from '../settings'
import { db, transaction } from '../store/store'
import { onDue, schedule } from '../work/dueWork'
import { typeOf } from './content'
import { clearLocation } from './photoLocation'
import { isScalable, scaledDown, THUMBNAIL } from './pictures'

let folder = ''

const UNFINISHED = '.part'
const DEFAULT_LOGO = fileURLToPath(new URL('../../public/img/logo-senvara-3.0.png', import.meta.url))

/** Returns a long, random id, because some files can be opened by everybody who knows their id. */
export const newFileId = () => randomBytes(16).toString('hex')
export const unfinishedFile = (id: string) => join(folder, id + UNFINISHED)
export const contentOf = (id: string, version: string) => join(folder, `${id}-${version}`)

/**
 * Prepares the folder for files. Deletes unfinished uploads, and stores the default logo. Call it after `openStore`.
 */
export async function openFiles(dataFolder: string) {
  folder = join(dataFolder, 'assets/app/uploads/uploadedFiles')
  mkdirSync(folder, { recursive: true })
  for (const name of readdirSync(folder)) if (name.endsWith(UNFINISHED)) rmSync(join(folder, name))
  if (!db.Images.findOne(settings.logoDefaultId)) {
    await storeFile('Images', 'logo.png', await readFile(DEFAULT_LOGO), {}, settings.logoDefaultId)
  }
}

interface ReceivedFile {
  name: string
  type: string
  meta: object
  userId?: string
}

/** Waits until the content of a file is on the disk, so that it survives a power cut, like documents in the store. */
async function flushToDisk(path: string) {
  const file = await open(path, 'r+')
  await file.sync().finally(() => file.close())
}

/** Completes an upload: creates the document for the file whose whole content is in `unfinishedFile(id)`. */
export async function finishFile(collection: FileCollectionName, id: string, file: ReceivedFile) {
  const { size } = await stat(unfinishedFile(id))
  const isScaled = collection === 'Images' && isScalable(file.type)
  if (isScaled)
    await writeFile(contentOf(id, 'thumbnail'), await scaledDown(unfinishedFile(id), file.userId ?? ''))
  const content = await readFile(unfinishedFile(id))
  if (clearLocation(content)) await writeFile(unfinishedFile(id), content)
  await flushToDisk(unfinishedFile(id))
  await rename(unfinishedFile(id), contentOf(id, 'original'))
  const extensionWithDot = extname(`_${file.name}`).toLowerCase()
  const extension = extensionWithDot.slice(1)
  const document: FileDocument = {
    _id: id,
    ...file,
    size,
    extension,
    extensionWithDot,
    meta: { createdAt: now(), ...file.meta },
    versions: {
      original: { extension },
      ...(isScaled && { thumbnail: { extension: THUMBNAIL.extension } }),
    },
    _downloadRoute: '/cdn/storage',
    _collectionName: collection,
  }
  transaction(() => db[collection].insert(document))
  return document
}

/** Stores a file that the server itself provides, such as a picture of the sample data. */
export async function storeFile(
  collection: FileCollectionName,
  name: string,
  bytes: Uint8Array,
  meta: object,
  id = newFileId(),
) {
  await writeFile(unfinishedFile(id), bytes)
  return finishFile(collection, id, { name, type: typeOf(name), meta })
}

type Removed = Pick<FileDocument, '_id' | 'versions'>
/**
 * Deletes the entry of a file in the database. Call it inside a transaction. Soon afterwards, a background job
 * (`onDue`) deletes the content.
 */
export function removeFile(collection: FileCollectionName, id: string) {
  const file = db[collection].findOne(id)
  if (!file) return
  const { _id, versions } = file
  db[collection].remove(_id)
  schedule({ kind: 'removeContent', key: _id, at: now(), payload: { _id, versions } })
}
onDue<Removed>('removeContent', ({ _id, versions }) => {
  for (const version of Object.keys(versions)) rmSync(contentOf(_id, version), { force: true })
})
