/**
 * Starts the server: opens the stored data, completes data of older versions of the application, and then accepts
 * requests. `run.ts` starts it from the command line, `testing.ts` in tests.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { methods, publications } from './areas'
import { askMissingQuestions } from './areas/accounts'
import { beforeCommit } from './areas/beforeCommit'
import { fileReferences } from './areas/files'
import { nameable } from './areas/nameable'
import { reading, writing } from './areas/pages'
import { acceptConnections } from './connection/connection'
import { setNameable } from './rights/argumentIds'
import { prepareDemo } from './demo'
import { startDueWork } from './work/dueWork'
import { openFiles } from './http/files'
import { handleRequest } from './http/http'
import { setFileReferences } from './http/fileAccess'
import { setLongWorkLog } from './work/longWork'
import { addMissingDays } from './olderData/missingDays'
import { completeOlderData } from './olderData/olderData'
import { closeStore, openStore } from './store/store'

export interface Settings {
  port: number
  host: string
  dataDir: string
  /** The password of the sample accounts. Default: a password that is generated at the first start. */
  demoPassword?: string
  testMode?: boolean
  /**
   * Serves the page from its sources, and updates it when they change. Otherwise, the built page in `dist` is served.
   */
  development?: boolean
}

export async function startServer(settings: Settings) {
  const { port, host, dataDir, demoPassword, testMode = false, development = false } = settings
  setLongWorkLog(testMode)
  openStore(dataDir, beforeCommit, testMode)
  setFileReferences(fileReferences)
  setNameable(nameable)
  try {
    await openFiles(dataDir)
    const password = await prepareDemo(demoPassword)
    askMissingQuestions()
    completeOlderData()
    const server = createServer((req, res) =>
      handleRequest(req, res, { areas: { reading, writing }, testMode, page: sources?.page }),
    )
    // In ms. Browsers close unused connections earlier than this. If the server closed a connection first, it could
    // lose a request that the browser is just sending.
    server.keepAliveTimeout = 65_000
    const closeConnections = acceptConnections(server, { methods, publications })
    const sources = development
      ? await (await import('./http/developmentPage')).openDevelopmentPage(server)
      : undefined
    await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, host, resolve))
    const stopDueWork = startDueWork()
    const stopAddingDays = addMissingDays()
    const stop = async () => {
      stopDueWork()
      stopAddingDays()
      closeConnections()
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await sources?.close()
      await closed
      closeStore()
    }
    const { port: usedPort } = server.address() as AddressInfo
    return {
      port: usedPort,
      address: `http://${host.includes(':') ? `[${host}]` : host}:${usedPort}`,
      password,
      stop,
    }
  } catch (error) {
    closeStore()
    throw error
  }
}
