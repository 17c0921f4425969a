import type { Server } from 'node:http'
import { createServer, type Plugin } from 'vite'
import { renderSettings } from '../settings'
import type { HttpOptions } from './http'
import { PAGE_POLICY } from './pagePolicy'
import { forgetTexts } from './pageTexts'

/**
 * Reloads the page when a file with texts has changed. The page fetches its texts as data, so they are not updated like
 * modules.
 */
const reloadForTexts: Plugin = {
  name: 'texts',
  hotUpdate({ file }) {
    if (!/\/src\/i18n\/.+\.json$/.test(file)) return
    forgetTexts()
    this.environment.hot.send({ type: 'full-reload' })
  },
}

/** Serves the page directly from the sources, and updates it in the browser when a file changes. */
export async function openDevelopmentPage(server: Server): Promise<{
  page: NonNullable<HttpOptions['page']>
  close: () => Promise<void>
}> {
  const vite = await createServer({
    // Each development server needs its own cache, or two of them would disturb each other.
    cacheDir: `node_modules/.vite/${process.env.PORT ?? 'page'}`,
    server: { middlewareMode: true, hmr: { server } },
    plugins: [{ name: 'settings', transformIndexHtml: renderSettings }, reloadForTexts],
  })
  return {
    page(request, response) {
      response.setHeader('Content-Security-Policy', PAGE_POLICY)
      vite.middlewares(request, response)
    },
    close: () => vite.close(),
  }
}
