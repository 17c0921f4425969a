import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { openDoor } from './connection'
import { prepareDemo } from './demo'
import { handleRequest } from './http'
import { closeStore, openStore } from './store'

export interface Settings {
  port: number
  host: string
  dataDir: string
  /** The sample accounts' password; without it one is made at the first start. */
  demoPassword?: string
  testMode?: boolean
}

export async function startServer({ port, host, dataDir, demoPassword, testMode = false }: Settings) {
  openStore(dataDir)
  try {
    const password = await prepareDemo(demoPassword)
    const server = createServer((req, res) => handleRequest(req, res, { testMode }))
    const closeDoor = openDoor(server)
    await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, host, resolve))
    const stop = async () => {
      closeDoor()
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
      closeStore()
    }
    const { port: taken } = server.address() as AddressInfo
    return {
      port: taken,
      address: `http://${host.includes(':') ? `[${host}]` : host}:${taken}`,
      password,
      stop,
    }
  } catch (error) {
    closeStore()
    throw error
  }
}
