/**
 * Helpers for tests that need a running server. `startTestServer` starts a server with sample data. `connectAs` opens a
 * connection that calls methods and subscribes like a page, without a browser.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { decode, encode } from '@/both/codec'
import type { CollectionName } from '@/both/collectionNames'
import type { CheckedArgs, MethodName, MethodResult, PublicationArgs, PublicationName } from '@/both/contract'
import type { AnyDocument } from '@/both/documents'
import { randomId } from '@/both/ids'
import type { ClientMessage, Refusal, ServerMessage } from '@/both/messages'
import { Pieces, piecesOf } from '@/both/pieces'
import type { Seen } from '@/both/seen'
import type { SignUpAnswers } from '@/both/signUp'
import type { TestCard } from '@/both/testCards'
import { createAccount, userByEmail } from './areas/accounts/accounts'
import { confirmAddress } from './areas/accounts/emailConfirmation'
import { hashPassword } from './areas/accounts/passwords'
import { now, setNow } from './time/clock'
import { ACCOUNTS, CARD_ACCOUNT } from './demo/core'
import { startServer } from './main'
import { db, transaction } from './store/store'
import { issueToken } from './rights/signIns'

export const PASSWORD = 'sample password'
/** The answers of a new client in the sign-up form. */
export const answersOf = (email: string, fields: Partial<SignUpAnswers> = {}): SignUpAnswers => ({
  name: 'Zoë',
  surname: 'King & Co',
  email,
  password: 'own password',
  gender: 'female',
  target: 'Fuerza Levantar más',
  birthdate: '1990-02-28',
  weight: '61.5',
  height: '170',
  parq1: 'no',
  parq2: 'no',
  parq3: 'si',
  parq4: 'no',
  parq5: 'no',
  parq6: 'no',
  parq7: 'no',
  originURL: 'http://example.com/checkout-form/demo',
  idSession: 'session',
  lang: 'es',
  ...fields,
})

/** The data with which a new trainer signs up. */
export const newTrainer = (email: string, business?: string): CheckedArgs<'createProfessional'>[0] => ({
  personalData: {
    email,
    business,
    subdomain: business,
    colorBackground: '#000000',
    colorText: '#ffffff',
    originURL_tralo: '',
  },
  subscriptionData: { compliance: { day: 0, week: 0, month: 0 } },
  notifications: { chat: true, tasks: true },
  consents: { terms: true, communications: true, updateDate: new Date() },
  registerInfo: { registerType: 'A', registerStage: 0 },
})

/** The email of a professional of another business, who has one client. */
export const STRANGER = 'stranger@example.com'

/** Starts a server for one test file, with sample data in a temporary folder, on any free port. */
export async function startTestServer() {
  const dataDir = mkdtempSync(join(tmpdir(), 'coaching-'))
  const settings = { port: 0, host: '127.0.0.1', dataDir, demoPassword: PASSWORD, testMode: true }
  const server = await startServer(settings)
  const hash = await hashPassword(PASSWORD)
  transaction(() => {
    const userId = confirmAddress(createAccount(STRANGER, hash, 'professional'))
    const professionalId = db.Professionals.insert({ _id: 'strangerProfessional', userId })
    const personalData = { name: 'Somebody', surname: 'Else' }
    db.Clients.insert({ _id: 'strangerClient', personalData, subscriptionData: { professionalId } })
  })
  const stop = async () => {
    await server.stop()
    rmSync(dataDir, { recursive: true })
  }
  /** Opens a connection. With an email, signs in to the account with this email. */
  const connectAs = async (email?: string) => {
    const client = await connect(server.address)
    const user = email ? userByEmail(email) : undefined
    if (email && !user) throw new Error(`There is no account ${email}`)
    if (user) await client.call('resumeSignIn', issueToken(user._id))
    return client
  }
  return { ...server, dataDir, connectAs, stop }
}

/** Starts a server with one connection for each kind of user. */
export async function startTeamServer() {
  const server = await startTestServer()
  const { professional, collaborator, client } = ACCOUNTS
  return {
    ...server,
    owner: await server.connectAs(professional),
    collaborator: await server.connectAs(collaborator),
    client: await server.connectAs(client),
    stranger: await server.connectAs(STRANGER),
    visitor: await server.connectAs(),
  }
}

/**
 * Opens the newest confirmation link that was sent to this email. The link only works for the owner of the account, so
 * `who` must be signed in to the account, or `password` must be given.
 */
export async function confirmFromMail(who: TestClient, email: string, password?: string) {
  const mail = db.Outbox.find({ to: email }).findLast(({ html }) => html.includes('/correo/'))
  return who.call('confirmEmail', /\/correo\/([\w.-]+)/.exec(mail!.html)![1]!, password)
}

/**
 * Enters a test card at the simulated card provider. Returns the provider's answer, with which `who` can pay for one
 * purchase.
 */
export async function cardOf(who: TestClient, card: TestCard = 'succeeds') {
  const { client_secret } = await who.call('createPaymentIntent', CARD_ACCOUNT)
  return who.call('confirmTestCard', { client_secret, card })
}

/** The error with which a refused call or subscription rejects. */
class RefusedByServer extends Error {
  constructor(readonly refusal: Refusal) {
    super(`${refusal.code}: ${refusal.reason}`)
  }
}

/** Returns the code of the error with which the server has refused a call, or "done" if the call succeeded. */
export const codeOf = (answer: Promise<unknown>) =>
  answer.then(
    () => 'done',
    (error: RefusedByServer) => error.refusal.code,
  )

type PendingCall = { resolve: (value?: unknown) => void; reject: (error: Error) => void }
type SentDocuments = { collection: CollectionName; ids: string[]; documents: Map<string, AnyDocument> }

export type TestClient = Awaited<ReturnType<typeof connect>>

export async function connect(address: string) {
  const socket = new WebSocket(`${address.replace('http', 'ws')}/socket`)
  const pendingCalls = new Map<string | number, PendingCall>()
  const subscriptions = new Map<number, SentDocuments[]>()
  const counts: Record<string, number> = {}
  const messages: ServerMessage[] = []
  let lastId = 0

  const settle = (id: string | number, finish: (call: PendingCall) => void) => {
    const call = pendingCalls.get(id)
    pendingCalls.delete(id)
    if (call) finish(call)
  }
  const receive = (message: ServerMessage) => {
    messages.push(message)
    if (message.type === 'answered') settle(message.id, ({ resolve }) => resolve(message.result))
    if (message.type === 'ready') settle(message.subscription, ({ resolve }) => resolve())
    if (message.type === 'counts') Object.assign(counts, message.counts)
    if (message.type === 'documents') receiveDocuments(message)
    if (message.type === 'refused' || message.type === 'ended') {
      const id = message.type === 'ended' ? message.subscription : message.id
      settle(id, ({ reject }) => reject(new RefusedByServer(message.error)))
    }
  }
  const receiveDocuments = (message: Extract<ServerMessage, { type: 'documents' }>) => {
    const all = subscriptions.get(message.subscription)
    // The server sent this message before it knew that the subscription had ended.
    if (!all) return
    let set = all.find(({ collection }) => collection === message.collection)
    if (!set) all.push((set = { collection: message.collection, ids: [], documents: new Map() }))
    for (const document of message.put) set.documents.set(document._id, document)
    for (const id of message.removed) set.documents.delete(id)
    if (message.order) set.ids.splice(message.order.from, message.order.remove, ...message.order.insert)
  }
  const send = (message: Exclude<ClientMessage, { type: 'ping' | 'unsubscribe' }>) => {
    const answer = new Promise<unknown>((resolve, reject) =>
      pendingCalls.set(message.id, { resolve, reject }),
    )
    for (const piece of piecesOf(encode(message))) socket.send(piece)
    return answer
  }
  const askAnything = (name: string, args: unknown[], id = randomId(), fromOutbox = false) =>
    send({ type: 'call', id, name, args, fromOutbox })

  const pieces = new Pieces()
  socket.on('message', data => {
    const message = pieces.add(String(data))
    if (message !== undefined) receive(decode(message) as ServerMessage)
  })
  const closed = new Promise<number>(resolve => socket.on('close', resolve))
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject))

  return {
    call: <N extends MethodName>(name: N, ...args: CheckedArgs<N>) =>
      askAnything(name, args) as Promise<MethodResult<N>>,
    /** Calls a method. `seen` is what the page shows at the time of the call. */
    callSeeing: <N extends MethodName>(seen: readonly Seen[], name: N, ...args: CheckedArgs<N>) =>
      send({ type: 'call', id: randomId(), name, args, seen }) as Promise<MethodResult<N>>,
    /** Resolves when all documents have arrived. Returns a function that ends the subscription. */
    subscribe: async <N extends PublicationName>(name: N, ...args: PublicationArgs<N>) => {
      const id = ++lastId
      subscriptions.set(id, [])
      await send({ type: 'subscribe', id, name, args })
      return () => {
        socket.send(encode({ type: 'unsubscribe', id }))
        subscriptions.delete(id)
      }
    },
    /** Returns the documents of the running subscriptions, in the server's order. */
    documents: (collection: CollectionName): AnyDocument[] =>
      [...subscriptions.values()]
        .flat()
        .filter(set => set.collection === collection)
        .flatMap(set => set.ids.map(id => set.documents.get(id)!)),
    counts,
    /** All messages from the server. Tests check their order, and that they contain nothing secret. */
    messages,
    /** Calls any method with any arguments. With the id of an earlier call, it repeats that call. */
    askAnything,
    sendText: (text: string) => socket.send(text),
    /** Sends the start of a message without its end. */
    sendStart: (text: string) => socket.send(text, { fin: false }),
    closed,
    close: () => socket.close(),
  }
}

/** Adds tags without automations to a team. `professionalId` is the id of its owner. */
export const insertTags = (professionalId: string, ...names: string[]) =>
  transaction(() => {
    for (const name of names)
      db.Tags.insert({ name, type: 'client', professionalId, automations: [], createdAt: now() })
  })

/** Runs `act` with the clock set one minute ahead, when notices that wait for half a minute are due. */
export const inAMinute = (act: () => void) => {
  setNow(new Date(now().getTime() + 60_000))
  act()
  setNow(null)
}
