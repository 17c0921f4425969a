/** One persistent value. The owner is an account's id, or `device`. */
export interface Stored {
  owner: string
  name: string
  value: unknown
  endsAtSignOut: boolean
}

type Write = (values: IDBObjectStore) => void

const STORE = 'values'
let database: IDBDatabase | undefined
let opening: Promise<void> | undefined
let waiting: Write[] = []

const complain = (error: unknown) => console.warn('The browser does not keep the session:', error)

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
    complain(error)
  }
  const writes = waiting
  waiting = []
  opening = undefined
  for (const write of writes) run(write)
}

const opened = () => (opening ??= open())

/** Phones close the database under our hands while the page is in the background. */
const begin = (mode: IDBTransactionMode) => {
  try {
    return database?.transaction(STORE, mode)
  } catch {
    database = undefined
  }
}

const run = (write: Write) => {
  const transaction = begin('readwrite')
  if (!transaction) return false
  transaction.onabort = () => complain(transaction.error)
  try {
    write(transaction.objectStore(STORE))
    // Without it, leaving the page now would undo the write.
    transaction.commit()
  } catch (error) {
    complain(error)
  }
  return true
}

const runInOrder = (write: Write) => {
  if (!opening && run(write)) return
  waiting.push(write)
  void opened()
}

export const store = (stored: Stored) => runInOrder(values => values.put(stored))
export const erase = (owner: string, name: string) => runInOrder(values => values.delete([owner, name]))

/** Everything that is kept for this owner; nothing where the browser forbids it. */
export const readStored = async (owner: string): Promise<Stored[]> => {
  let transaction = begin('readonly')
  if (!transaction) {
    await opened()
    transaction = begin('readonly')
  }
  if (!transaction) return []
  const request = transaction.objectStore(STORE).getAll(IDBKeyRange.bound([owner], [owner, []]))
  return new Promise(resolve => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => {
      complain(request.error)
      resolve([])
    }
  })
}
