import type { Server } from 'node:http'
import { createServer, type Plugin } from 'vite'
import { renderSettings } from '../settings'
import type { HttpOptions } from './http'
import { PAGE_POLICY } from './pagePolicy'
import { forgetTexts } from './texts'

/** The page fetches its texts, and so does not notice by itself that one has changed. */
const reloadForTexts: Plugin = {
  name: 'texts',
  hotUpdate({ file }) {
    if (!/\/src\/i18n\/.+\.json$/.test(file)) return
    forgetTexts()
    this.environment.hot.send({ type: 'full-reload' })
  },
}

/** The page straight from its sources, redrawn in place when one of them changes. */
export async function openDevelopmentPage(server: Server): Promise<{
  page: NonNullable<HttpOptions['page']>
  close: () => Promise<void>
}> {
  const vite = await createServer({
    // Two development servers at once must not share what they have prepared.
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
