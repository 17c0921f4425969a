// Runs a server in its own process for `crowd.ts`, with a team of trainers and clients who are all signed in. First
// sends the address and the accounts to `crowd.ts`. Then answers every message with the processor time that the server
// has used.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createAccount } from '../server/areas/accounts/accounts'
import { CLIENT, PROFESSIONAL } from '../server/demo/core'
import { startServer } from '../server/main'
import { db, transaction } from '../server/store/store'
import { issueToken } from '../server/rights/signIns'

export interface Member {
  token: string
  userId: string
  isTrainer: boolean
}
export interface Crowd {
  address: string
  ownerToken: string
  /** The id of a client whom all trainers look after. */
  client: string
  members: Member[]
}

const count = Number(process.argv[2])
process.env.DEMO_CLIENTS = '1000'
const dataDir = await mkdtemp(join(tmpdir(), 'bench-'))
const server = await startServer({ port: 0, host: '127.0.0.1', dataDir, demoPassword: 'bench-password' })

const trainer = (email: string) => {
  const userId = createAccount(email, undefined, 'collaborator')
  const subscriptionData = { teamProfessional: PROFESSIONAL }
  return { userId, professionalId: db.Professionals.insert({ userId, subscriptionData }) }
}

/** A long text in the settings of the team, to which every page subscribes. */
const TERMS = Array.from(
  { length: 100 },
  (_, at) =>
    `${at + 1}. El cliente comunicará cualquier lesión con ${at + 2} días de antelación, salvo urgencia médica.`,
).join('\n')

const members = transaction(() => {
  db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.terms = { terms: TERMS }))
  const clients = db.Clients.find({ 'subscriptionData.archived': null }).filter(({ _id }) => _id !== CLIENT)
  const trainers: string[] = []
  const joined = Array.from({ length: count }, (_, index): Member => {
    const email = `member.${index}@example.com`
    const isTrainer = index % 2 === 0
    if (isTrainer) {
      const { userId, professionalId } = trainer(email)
      trainers.push(professionalId)
      return { userId, isTrainer, token: issueToken(userId) }
    }
    const userId = createAccount(email, undefined, 'client')
    db.Clients.change(clients[index]!._id, client => (client.userId = userId))
    return { userId, isTrainer, token: issueToken(userId) }
  })
  clients.forEach(({ _id }, index) =>
    db.Clients.change(_id, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = [trainers[index % trainers.length]!]
    }),
  )
  db.Clients.change(CLIENT, ({ subscriptionData }) => (subscriptionData.collaboratorId = trainers))
  return joined
})

const ownerToken = issueToken(db.Professionals.findOne(PROFESSIONAL)!.userId!)
process.send!({ address: server.address, ownerToken, client: CLIENT, members } satisfies Crowd)
process.on('message', () => {
  const { user, system } = process.cpuUsage()
  process.send!((user + system) / 1000)
})
process.on('disconnect', async () => {
  await server.stop()
  await rm(dataDir, { recursive: true, force: true })
  process.exit()
})
