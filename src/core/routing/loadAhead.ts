/**
 * Loads the parts of the application that are not needed at the start. The build replaces every `import()` of the page
 * by `loadAhead` (`scripts/pagePlugins.ts`).
 */

/** The styles that are loaded or being loaded, by address. */
const styles = new Map<string, Promise<void>>()
/** The addresses of the scripts that were requested. */
const requestedScripts = new Set<string>()

const addLink = (href: string, rel: string) => {
  const link = document.createElement('link')
  Object.assign(link, { rel, href, crossOrigin: '' })
  if (rel === 'preload') link.as = 'script'
  document.head.append(link)
  return link
}

const loadStyles = (href: string) => {
  const inPage = document.querySelector(`link[rel=stylesheet][href="${href}"]`)
  const loading =
    styles.get(href) ??
    (inPage
      ? Promise.resolve()
      : new Promise<void>((resolve, reject) => {
          const link = addLink(href, 'stylesheet')
          link.onload = () => resolve()
          link.onerror = () => {
            // Lets the next attempt request the styles again.
            styles.delete(href)
            link.remove()
            reject(new Error(`No styles at ${href}`))
          }
        }))
  styles.set(href, loading)
  return loading
}

/**
 * Calls `load`, which imports a module. Requests the `files` that the module needs, code and styles, at the same time,
 * because each request takes long on phones. If the device is offline, no other code than the module itself is
 * requested: iPhones remember failed requests, and the screen would not open until the next reload.
 */
export const loadAhead = async <Module>(load: () => Promise<Module>, files: string[] = []) => {
  const hrefs = files.map(file => `/${file}`)
  const code = hrefs.filter(href => !href.endsWith('.css') && !requestedScripts.has(href))
  for (const href of navigator.onLine ? code : []) {
    requestedScripts.add(href)
    addLink(href, 'preload')
  }
  const [module] = await Promise.all([load(), ...hrefs.filter(href => href.endsWith('.css')).map(loadStyles)])
  return module
}
