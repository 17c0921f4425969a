import type { Page } from 'playwright-core'

/** Delays calls and subscriptions with this name by two seconds, from the next page load on. */
export const delayCalls = (page: Page, name: string) =>
  page.routeWebSocket('**/socket', socket => {
    const server = socket.connectToServer()
    socket.onMessage(message =>
      setTimeout(() => server.send(message), String(message).includes(`"${name}"`) ? 2000 : 0),
    )
  })
