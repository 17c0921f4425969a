import { ACCOUNTS } from './demo/core'
import { startServer } from './main'
import { toldFault } from './startFaults'

const { PORT, HOST = '127.0.0.1', DATA_DIR = '.data', DEMO_PASSWORD, TEST_MODE, DEVELOPMENT } = process.env
const port = Number(PORT || 3000)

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
  for (const email of Object.values(ACCOUNTS)) console.log(`  ${email}`)
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.once(signal, () => void server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  console.error(toldFault(error as Error, { port, dataDir: DATA_DIR }) ?? error)
  process.exit(1)
}
