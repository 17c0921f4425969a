/**
 * Stores files in the data folder. Each file has a document in its collection, such as `Images`, and one file on the
 * disk for each version: the original and, for pictures, a thumbnail. `naming.ts` decides who may open a file, and when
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
import { isScalable, scaledDown, THUMBNAIL } from './pictures'

let folder = ''

const UNFINISHED = '.part'
const DEFAULT_LOGO = fileURLToPath(new URL('../../public/img/logo-senvara-3.0.png', import.meta.url))

/** Long and random: some files can be opened by everybody who knows their id. */
export const newFileId = () => randomBytes(16).toString('hex')
export const unfinishedFile = (id: string) => join(folder, id + UNFINISHED)
export const contentOf = (id: string, version: string) => join(folder, `${id}-${version}`)

/** Call it after the store is open. Deletes unfinished uploads, and stores the default logo. */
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

/** Waits until the content is on the disk. A stored file has to survive a power cut, as documents do. */
async function reachDisk(path: string) {
  const file = await open(path, 'r+')
  await file.sync().finally(() => file.close())
}

/** Creates the document for a file whose whole content is in the unfinished file with this id. */
export async function finishFile(collection: FileCollectionName, id: string, file: ReceivedFile) {
  const { size } = await stat(unfinishedFile(id))
  const isScaled = collection === 'Images' && isScalable(file.type)
  if (isScaled)
    await writeFile(contentOf(id, 'thumbnail'), await scaledDown(unfinishedFile(id), file.userId ?? ''))
  await reachDisk(unfinishedFile(id))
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
/** Call it inside a transaction. The content is deleted soon afterwards. */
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
