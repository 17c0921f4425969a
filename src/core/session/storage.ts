/**
 * Stores the values of `sessionKey` and the outbox in IndexedDB. If the browser forbids storage, the page works with
 * the values in memory.
 */
import { shallowReactive } from 'vue'

/**
 * One stored value. The owner is the id of an account, `device`, or a name that the outbox uses
 * (`outbox/storedEntries.ts`).
 */
export interface Stored {
  owner: string
  name: string
  value: unknown
  endsAtSignOut: boolean
  /** Whether the value is work that the server does not have yet. */
  isWork?: boolean
}

interface Write {
  work: (values: IDBObjectStore) => void
  /** Called when the browser has stored the change, or could not store it. */
  onSettled?: (isStored: boolean) => void
}

/** The names of values with `isWork` that the browser could not store, because it has no space or forbids storage. */
export const unstoredWork = shallowReactive(new Set<string>())

const STORE = 'values'
let database: IDBDatabase | undefined
let opening: Promise<void> | undefined
/** The changes that wait until the database is open. */
let waitingWrites: Write[] = []

const nameOf = (owner: string, name: string) => `${owner} ${name}`

const warnAboutStorage = (error: unknown) =>
  console.warn('The browser could not store or read a value:', error)

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('session', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(STORE, { keyPath: ['owner', 'name'] })
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

const open = async () => {
  try {
    database = await openDatabase()
  } catch (error) {
    warnAboutStorage(error)
  }
  const writes = waitingWrites
  waitingWrites = []
  opening = undefined
  for (const write of writes) if (!runWrite(write)) write.onSettled?.(false)
}

const openOnce = () => (opening ??= open())

/** Returns undefined if the database is closed. Phones close it while the page is in the background. */
const beginTransaction = (mode: IDBTransactionMode) => {
  try {
    return database?.transaction(STORE, mode)
  } catch {
    database = undefined
  }
}

/** Changes the database. Returns false if the database is closed. */
const runWrite = ({ work, onSettled }: Write) => {
  const transaction = beginTransaction('readwrite')
  if (!transaction) return false
  const fail = (error: unknown) => {
    transaction.oncomplete = null
    warnAboutStorage(error)
    onSettled?.(false)
  }
  transaction.oncomplete = () => onSettled?.(true)
  transaction.onabort = () => fail(transaction.error)
  try {
    work(transaction.objectStore(STORE))
    // Without `commit`, the browser would undo the change if the user leaves the page now.
    transaction.commit()
  } catch (error) {
    fail(error)
  }
  return true
}

const runInOrder = (write: Write) => {
  if (!opening && runWrite(write)) return
  waitingWrites.push(write)
  void openOnce()
}

export const store = ({ isWork, ...stored }: Stored) => {
  const name = nameOf(stored.owner, stored.name)
  const settled = (isStored: boolean) => (isStored ? unstoredWork.delete(name) : unstoredWork.add(name))
  runInOrder({ work: values => values.put(stored), onSettled: isWork ? settled : undefined })
}
export const erase = (owner: string, name: string) => {
  unstoredWork.delete(nameOf(owner, name))
  runInOrder({ work: values => values.delete([owner, name]) })
}

/** Returns all stored values of an owner, or an empty list if the browser forbids storage. */
export const readStored = async (owner: string): Promise<Stored[]> => {
  let transaction = beginTransaction('readonly')
  if (!transaction) {
    await openOnce()
    transaction = beginTransaction('readonly')
  }
  if (!transaction) return []
  const request = transaction.objectStore(STORE).getAll(IDBKeyRange.bound([owner], [owner, []]))
  return new Promise(resolve => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => {
      warnAboutStorage(request.error)
      resolve([])
    }
  })
}
