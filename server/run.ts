/**
 * The command behind `npm start` and `npm run dev`. Reads the environment variables that README.md lists, starts the
 * server, and prints its address and the sample accounts.
 */
import { ACCOUNTS } from './demo/core'
import { startServer } from './main'
import { explainStartError } from './startErrors'

const { PORT, HOST = '127.0.0.1', DATA_DIR = '.data', DEMO_PASSWORD, TEST_MODE, DEVELOPMENT } = process.env
const port = Number(PORT || 3000)

const DESCRIPTIONS = {
  professional: 'a trainer with many clients',
  collaborator: 'a member of her team',
  client: 'one of her clients',
  onboardingA: 'a trainer who has begun to sign up',
  onboardingB: 'another trainer who has begun to sign up, with other questions',
  studio: 'a new business',
} satisfies Record<keyof typeof ACCOUNTS, string>

try {
  const testMode = TEST_MODE === '1'
  const server = await startServer({
    port,
    host: HOST,
    dataDir: DATA_DIR,
    demoPassword: DEMO_PASSWORD,
    testMode,
    development: DEVELOPMENT === '1',
  })
  console.log(`\nReady at ${server.address}\n\nSample accounts, password ${server.password}`)
  for (const [name, description] of Object.entries(DESCRIPTIONS)) {
    console.log(`  ${ACCOUNTS[name as keyof typeof ACCOUNTS].padEnd(24)}  ${description}`)
  }
  console.log(`\nNew trainers sign up at ${server.address}/register`)
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.once(signal, () => void server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  console.error(explainStartError(error as Error, { port, dataDir: DATA_DIR }) ?? error)
  process.exit(1)
}
