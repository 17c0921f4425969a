import { ACCOUNTS } from './demo/core'
import { startServer } from './main'
import { FolderInUse } from './store/disk'

const { PORT, HOST = '127.0.0.1', DATA_DIR = '.data', DEMO_PASSWORD, TEST_MODE, DEVELOPMENT } = process.env
const port = Number(PORT || 3000)

const explain = (error: NodeJS.ErrnoException) => {
  if (error instanceof FolderInUse) return error.message
  if (error.code === 'EADDRINUSE') return `Port ${port} is taken. Choose another one with the setting PORT.`
  if (error.code === 'ERR_SOCKET_BAD_PORT') return 'The setting PORT takes a number from 0 to 65535.'
  return error
}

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
  console.error(explain(error as Error))
  process.exit(1)
}
