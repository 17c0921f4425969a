import type { Page } from 'playwright-core'

/** Delays calls and subscriptions of this name by two seconds. Takes effect when the next page is loaded. */
export const delayCalls = (page: Page, name: string) =>
  page.routeWebSocket('**/socket', socket => {
    const server = socket.connectToServer()
    socket.onMessage(message =>
      setTimeout(() => server.send(message), String(message).includes(`"${name}"`) ? 2000 : 0),
    )
  })
