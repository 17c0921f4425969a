/**
 * Calls every method and publication as different users, with ids of documents that belong to others. Nobody may read
 * or change these documents. The arguments are created from the contract, so new methods are tested automatically. If a
 * method refuses all random arguments, add valid arguments to `validArguments.ts`.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { encode } from '@/both/codec'
import { FILE_COLLECTIONS, type FileCollectionName } from '@/both/collectionNames'
import * as contract from '@/both/contract'
import { PERMISSIONS, type Permission } from '@/both/permissions'
import type { PasswordHash } from '../../areas/accounts/passwords'
import { ACCOUNTS, PROFESSIONAL } from '../../demo/core'
import type { TableName } from '../../store/serverTables'
import { afterCommit, db, transaction, type Change } from '../../store/store'
import { codeOf, startTestServer, type TestClient } from '../../testing'
import { markOwnersWork, markPersonalData, writeForeignData, writeHiddenData } from './foreignData'
import { permissionsFor } from './guarded'
import { VALID_ARGUMENTS, writeMissingData, writeSecrets } from './validArguments'
import { samplesOf, withOtherIds } from './samples'

// Replaces the hashing of passwords, which is slow on purpose: these tests would take minutes.
vi.mock(import('../../areas/accounts/passwords'), () => ({
  hashPassword: async password => password as PasswordHash,
  isPassword: async (password, hash) => password === hash,
}))
vi.mock(import('../../connection/attempts'), async load => ({
  ...(await load()),
  countAttempt: () => () => undefined,
  countCall: () => undefined,
  countFor: () => undefined,
}))
// Prevents calls to other servers.
vi.mock(import('../../http/outside'), () => ({ isPublic: () => true, callOutside: async () => 200 }))
// Prevents due work, because its changes would be mistaken for changes by the tested call.
vi.mock(import('../../work/dueWork'), async load => ({
  ...(await load()),
  startDueWork: () => () => undefined,
}))
// Keeps files on the disk, because the tests can undo changes of documents, but cannot restore deleted files.
vi.mock(import('node:fs/promises'), async load => ({ ...(await load()), rm: async () => undefined }))

const server = await startTestServer()
afterAll(server.stop)
transaction(() => {
  writeMissingData()
  markPersonalData({ owner: 'ownersOwn', colleague: 'colleaguesOwn', client: 'clientsOwn' })
  writeHiddenData('notShown')
  writeForeignData({ team: 'foreign', clients: 'unassigned' })
  markOwnersWork('ownersWork')
  writeSecrets()
})

/**
 * The users of the tests. All documents that belong to others contain one of the `marks`. Some documents that the user
 * may read have secret fields. `unseen` matches the texts that the tests write into these fields. `permissions` are the
 * permissions that the user gets from the owner of the team.
 */
const STRANGERS: [
  name: string,
  email: string | undefined,
  marks: string[],
  unseen: RegExp,
  permissions?: readonly Permission[],
][] = [
  ['a visitor', undefined, ['foreign', 'unassigned'], /ownersOwn|colleaguesOwn|clientsOwn/],
  ['a client', ACCOUNTS.client, ['foreign', 'unassigned'], /ownersOwn|colleaguesOwn|notShown/],
  [
    'a collaborator without permissions',
    ACCOUNTS.collaborator,
    ['foreign', 'unassigned'],
    /ownersOwn|colleaguesOwn|clientsOwn|ownersWork/,
    [],
  ],
  [
    'a collaborator who may only change clients',
    ACCOUNTS.collaborator,
    ['foreign', 'unassigned'],
    /ownersOwn|colleaguesOwn|clientsOwn|ownersWork/,
    ['editUserInfo', 'addNewClientsCol'],
  ],
  ['an owner', ACCOUNTS.professional, ['foreign'], /colleaguesOwn/],
]
// The timeout is long, because there are hundreds of methods to test.
vi.setConfig({ testTimeout: 600_000 })
const ROUNDS = 60

const valueAt = (document: object, path: string) =>
  path.split('.').reduce<unknown>((value, key) => (value as Record<string, unknown>)[key], document)

/**
 * Returns a function that finds ids for an argument. Some belong to documents of the user, some to documents of others.
 * A call can contain a mix of them, which reveals methods that check only one of two ids.
 */
const nameChoices = (email: string | undefined, marks: string[]) => {
  const userId = email && db.Users.findOne({ email })!._id
  const person = userId ? (db.Professionals.findOne({ userId }) ?? db.Clients.findOne({ userId })) : undefined
  const isOwn = (document: object) =>
    !!person && [userId!, person._id].some(id => encode(document).includes(id))
  const findChoices = (collection: string, field: string) => {
    const table = db[collection as TableName]
    const named = table.find({ [field]: { $exists: true } })
    const [first] = named
    if (!first) throw new Error(`The sample data contains no ${collection} with the field ${field}`)
    const own = named.find(isOwn) ?? first
    const choices = [
      own,
      first,
      ...[...marks, 'notShown'].flatMap(mark => table.findOne(mark + own._id) ?? []),
    ]
    return choices.map(document => valueAt(document, field))
  }
  // The ids can be cached, because the tests undo every change.
  const known = new Map<string, unknown[]>()
  return (collection: string, field: string) => {
    const key = `${collection}.${field}`
    const choices = known.get(key) ?? findChoices(collection, field)
    known.set(key, choices)
    return choices
  }
}

const changes: Change[] = []
const files = FILE_COLLECTIONS.flatMap(name => db[name].find())
afterCommit(more => changes.push(...more))

const undoChanges = () => {
  if (!changes.length) return
  transaction(() => {
    for (const { collection, before, after } of changes.reverse()) {
      if (after) db[collection].remove(after._id)
      if (before) db[collection].insert(before as never)
    }
  })
  // Restores the documents of uploaded files. The first transaction may have deleted them, because the server deletes
  // files to which no document refers.
  transaction(() => {
    for (const { _collectionName: name, ...file } of files) {
      const table = db[name as FileCollectionName]
      if (!table.findOne(file._id)) table.insert({ ...file, _collectionName: name })
    }
  })
  changes.length = 0
}

const ask = async (who: TestClient, name: string, args: unknown[]) => {
  if (name in contract.methods) return who.askAnything(name, args)
  const end = await who.subscribe(name as never, ...(args as never))
  end()
}

/**
 * Ids of another team's documents, for arguments that may contain any id. The server may store these ids, but must not
 * read the documents.
 */
const MENTIONED = (['Forms', 'Programs', 'Exercises', 'Clients', 'Professionals'] as const).map(
  collection => `foreign${db[collection].findOne({ _id: /^sample|^demo/ })?._id}`,
)
const textOf = (value: unknown) =>
  MENTIONED.reduce((text, id) => text.replaceAll(`"${id}"`, ''), encode(value))

/**
 * Whether a change has copied a text that matches `marks` into a document. Ignores new clients, because they
 * automatically get forms of the team's owner.
 */
const isCopyOf = (marks: RegExp, { collection, before, after }: Change) =>
  (collection !== 'Clients' || !!before) && marks.test(encode(after)) && !marks.test(encode(before))

type Give = (who: TestClient) => unknown
/** Returns valid arguments for a method. Undefined if the server refuses the calls that prepare these arguments. */
const givenBy = async (give: Give | undefined, who: TestClient) => {
  try {
    return await give?.(who)
  } catch {
    return undefined
  }
}

/** Methods and publications that at least one user has called successfully. */
const worked = new Set<string>()

const allow = (permissions: readonly Permission[]) =>
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, owner => {
      owner.preferences!.colab = Object.fromEntries(
        PERMISSIONS.map(name => [name, permissions.includes(name)]),
      )
    }),
  )

test.each(STRANGERS)('%s can neither read nor change documents of others', async (...stranger) => {
  const [, email, marks, unseen, permissions] = stranger
  allow(permissions ?? [])
  const faults = new Set<string>()
  const choicesOf = nameChoices(email, marks)
  const isOthers = (value: unknown) => marks.some(mark => textOf(value).includes(mark))
  for (const [name, { args }] of Object.entries({ ...contract.methods, ...contract.publications })) {
    let state = 7
    const random = (below: number) => (state = (state * 48271) % 2147483647) % below
    let round = 0
    // In every third round, all ids come from the same copy of the sample data. Some methods only succeed with such
    // ids.
    const choose = (below: number) => (round % 3 ? random(below) : (round / 3) % below)
    const names = {
      nameOf(collection: string, field: string) {
        const choices = choicesOf(collection, field)
        return choices[choose(choices.length)]
      },
      mention: () => MENTIONED[random(MENTIONED.length)],
    }
    const sample = samplesOf(random, names)
    const give = VALID_ARGUMENTS[name as 'signIn'] as Give | undefined
    let who = await server.connectAs(email)
    changes.length = 0
    for (; round < ROUNDS; round++) {
      const given = round < ROUNDS / 2 ? await givenBy(give, who) : undefined
      const sent = (given ? (round ? withOtherIds(args, given, names) : given) : sample(args)) as unknown[]
      who.messages.length = 0
      const code = await codeOf(ask(who, name, sent))
      if (code === 'notSignedIn') break
      if (code === 'done') worked.add(name)
      if (['badInput', 'failed'].includes(code))
        faults.add(`${name} fails with the arguments ${encode(sent)}`)
      if (isOthers(who.messages)) faults.add(`${name} reveals documents of others`)
      const received = encode(who.messages)
      const personal = unseen.exec(received) ?? /undeclared/.exec(received)
      if (personal) faults.add(`${name} reveals fields with the mark "${personal[0]}"`)
      for (const change of changes)
        if (isOthers(change)) faults.add(`${name} changes ${change.collection} of others`)
      for (const change of permissions ? changes : [])
        if (isCopyOf(unseen, change)) faults.add(`${name} copies hidden content into ${change.collection}`)
      for (const needed of permissions ? changes.flatMap(permissionsFor) : [])
        if (!permissions!.includes(needed))
          faults.add(`${name} makes a change without the permission ${needed}`)
      const isSignedOut = changes.some(({ collection }) => collection === 'Tokens')
      undoChanges()
      if (!isSignedOut) continue
      who.close()
      who = await server.connectAs(email)
      changes.length = 0
    }
    who.close()
  }
  expect([...faults]).toEqual([])
})

test('every method and publication works for at least one user', () => {
  const all = Object.keys({ ...contract.methods, ...contract.publications })
  expect(all.filter(name => !worked.has(name))).toEqual([])
})
