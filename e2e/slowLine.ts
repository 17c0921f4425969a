import type { Page } from 'playwright-core'

/** From the next page on, whatever is sent under this name takes two seconds to reach the server. */
export const sendLate = (page: Page, name: string) =>
  page.routeWebSocket('**/socket', socket => {
    const server = socket.connectToServer()
    socket.onMessage(message =>
      setTimeout(() => server.send(message), String(message).includes(`"${name}"`) ? 2000 : 0),
    )
  })
