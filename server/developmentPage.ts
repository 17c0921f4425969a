import type { Server } from 'node:http'
import { createServer } from 'vite'
import type { HttpOptions } from './http'
import { renderSettings } from './settings'

/** The page straight from its sources, redrawn in place when one of them changes. */
export async function openDevelopmentPage(server: Server): Promise<{
  page: NonNullable<HttpOptions['page']>
  close: () => Promise<void>
}> {
  const vite = await createServer({
    // Two development servers at once must not share what they have prepared.
    cacheDir: `node_modules/.vite/${process.env.PORT ?? 'page'}`,
    server: { middlewareMode: true, hmr: { server } },
    plugins: [{ name: 'settings', transformIndexHtml: renderSettings }],
  })
  return { page: (request, response) => vite.middlewares(request, response), close: () => vite.close() }
}
