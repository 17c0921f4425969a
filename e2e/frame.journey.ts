import type { Locator, Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import type { PhoneShell } from '../src/core/phoneApp/phoneApp'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()

/**
 * Simulates the on-screen keyboard, which desktop browsers never open. `visibleHeight` is the height that remains
 * visible.
 */
const openKeyboard = (page: Page, visibleHeight: number) =>
  page.evaluate(height => {
    Object.defineProperty(visualViewport, 'height', { value: height })
    visualViewport!.dispatchEvent(new Event('resize'))
  }, visibleHeight)

describe('sign-in', () => {
  it.each([
    ['professional', '/inicio-profesional'],
    ['collaborator', '/inicio-profesional'],
    ['client', '/inicio'],
  ] as const)('a %s signs in or opens the root address later, and sees the home page', async (as, home) => {
    const page = await system.visit('/')
    await system.signIn(page, as)
    await page.waitForURL(system.address(home))
    await page.reload()
    await page.goto(system.address('/'))
    await page.waitForURL(system.address(home))
  })

  it('a trainer signs out of all windows, is asked about typed text, and returns to the same pages afterwards', async () => {
    const page = await system.visit('/perfil-profesional#myAccount', { as: 'professional' })
    const other = await page.context().newPage()
    await other.goto(system.address('/biblioteca/recetas?x=1'))
    await other.getByRole('link', { name: 'Recetas' }).or(other.getByText('Biblioteca')).first().waitFor()
    const signOut = async () => {
      await page.getByRole('button', { name: /Menú de Laura/ }).click()
      await page.getByRole('menuitem', { name: 'Cerrar sesión' }).click()
    }
    const name = page.getByLabel('Apellidos')
    await name.fill('Moreno Ruiz')
    await signOut()
    await answer(page, 'Seguir aquí')
    expect(await name.inputValue()).toBe('Moreno Ruiz')
    await signOut()
    await answer(page, 'Descartar')
    await page.waitForURL('**/acceso-profesionales')
    await other.waitForURL('**/acceso-profesionales?next=**')
    // After the sign-out, the page must not show an error about the missing account.
    expect(await page.locator('.toast').allTextContents()).toEqual([])

    await system.signIn(page, 'professional')
    await other.waitForURL('**/biblioteca/recetas?x=1')
  })
})

describe('the connection', () => {
  it('a client sees a notice while the server is down, and the page reconnects by itself', async () => {
    const page = await system.visit('/', { as: 'client' })
    await page.getByRole('link', { name: 'Progreso' }).waitFor()
    await system.stopServerDuring(() => page.getByText('Sin conexión').waitFor())
    await page.getByText('Sin conexión').waitFor({ state: 'hidden' })
  })

  it('a client opens the app without a connection, sees a notice, and then the page once it connects', async () => {
    const page = await system.visit('/', { as: 'client' })
    let isDown = true
    await page.routeWebSocket('**/socket', socket => {
      if (isDown) void socket.close()
      else socket.connectToServer()
    })
    await page.reload()
    await page.getByText('Sin conexión').waitFor()
    isDown = false
    await page.getByRole('link', { name: 'Progreso' }).waitFor()
  })
})

it.each([
  [
    'client',
    { '/biblioteca/ejercicios': '/inicio', '/equipo': '/inicio', '/editar-perfil': '/editar-perfil' },
  ],
  ['collaborator', { '/pagos': '/inicio-profesional', '/metricas': '/inicio-profesional' }],
  ['professional', { '/pagos': '/pagos', '/editar-perfil#settings': '/perfil-profesional#settings' }],
] as const)('a %s opens pages for other users, and is redirected', async (as, routes) => {
  const page = await system.visit('/', { as })
  for (const [opened, shown] of Object.entries(routes)) {
    await page.goto(system.address(opened))
    await page.waitForURL(system.address(shown))
    if (!shown.startsWith(opened) && !opened.startsWith('/editar-perfil'))
      await page.getByText('Tu cuenta no tiene acceso a esa página.').waitFor()
  }
})

it('a trainer follows a link with the keyboard, and the focus moves to the heading of the new page', async () => {
  const page = await system.visit('/agenda', { as: 'professional' })
  await page.locator('.top-bar').getByRole('link', { name: 'Equipo' }).press('Enter')
  const heading = page.getByRole('heading', { name: 'Equipo', level: 1 })
  await expect.poll(() => heading.evaluate(element => element === document.activeElement)).toBe(true)
  await page.keyboard.press('Tab')
  expect(await page.locator('main :focus').count()).toBe(1)
})

it('a client follows a link that disappears, and screen readers notice this before they read the new heading', async () => {
  const page = await system.visit('/mas', { as: 'client' })
  const link = page.getByRole('link', { name: 'Documentos' })
  await link.focus()
  const timeWithoutFocus = page.evaluate(
    () =>
      new Promise<number>(resolve => {
        let lostAt = Infinity
        new MutationObserver(() => {
          if (document.activeElement === document.body) lostAt = Math.min(lostAt, performance.now())
        }).observe(document.body, { childList: true, subtree: true })
        document.addEventListener('focusin', () => resolve(performance.now() - lostAt))
      }),
  )
  await link.press('Enter')
  expect(await timeWithoutFocus).toBeGreaterThan(50)
})

it('a trainer opens a form or a chat with the keyboard, and the focus moves into it', async () => {
  const page = await system.visit('/agenda', { as: 'professional', phone: true })
  const expectFocus = (element: Locator) =>
    expect.poll(() => element.evaluate(one => one === document.activeElement))
  await page.getByRole('button', { name: 'Añadir a la agenda' }).press('Enter')
  await page.getByRole('button', { name: 'Sesión (con clientes)' }).press('Enter')
  await expectFocus(page.getByRole('heading', { name: 'Crear evento', level: 1 }).first()).toBe(true)
  await page.goto(system.address('/chat'))
  await page.locator('.selectChat').first().press('Enter')
  await expectFocus(page.getByRole('log')).toBe(true)
  await page.setViewportSize({ width: 1280, height: 860 })
  await page.locator('.selectChat').nth(1).press('Enter')
  await expectFocus(page.getByRole('textbox', { name: 'Escribe aquí…' })).toBe(true)
})

it('a visitor follows a link within the public page, and stays on that page', async () => {
  const page = await system.visit('/demo/landing')
  await page.getByRole('link', { name: 'PLANES Y PRECIOS' }).click()
  await page.waitForURL('**/demo/landing#pricingSection')
})

it('a client opens a page offline, sees one notice, and the page opens once there is a connection', async () => {
  const page = await system.visit('/metricas', { as: 'client' })
  const link = page.getByRole('button', { name: 'Fotos' })
  await link.waitFor()
  await page.context().setOffline(true)
  await link.click()
  const offlineNotice = page.getByText('Esta página no se puede abrir sin conexión.')
  await offlineNotice.waitFor()
  expect(await page.getByText('Sin conexión no se puede abrir.').count()).toBe(0)
  await page.context().setOffline(false)
  await page.waitForURL('**/fotos')
  expect(await offlineNotice.count()).toBe(0)
})

it('a client opens a page offline that is not loaded, then one that is, and the notice disappears', async () => {
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  const tab = (name: string) => page.getByRole('link', { name, exact: true }).last().click()
  await tab('Progreso')
  await page.getByRole('button', { name: 'Fotos' }).waitFor()
  await page.context().setOffline(true)
  await page.getByRole('button', { name: 'Fotos' }).click()
  const offlineNotice = page.getByText('Esta página no se puede abrir sin conexión.')
  await offlineNotice.waitFor()
  await tab('Calendario')
  await page.waitForURL('**/inicio')
  await offlineNotice.waitFor({ state: 'hidden' })
})

it('a trainer opens a form from a link, loses the connection, and can still open the page above the form', async () => {
  const page = await system.visit('/agenda/citas/crear', { as: 'professional' })
  await page.waitForFunction(() =>
    performance.getEntriesByType('resource').some(({ name }) => /\/appointments-[^/]+\.js$/.test(name)),
  )
  await page.context().setOffline(true)
  await page.getByRole('button', { name: 'Volver' }).click()
  await page.waitForURL('**/agenda/citas')
})

it.each(['/inicio-profesional', '/pagos'])(
  'a trainer opens %s, and no overlay covers the page while its figures are loading',
  async path => {
    const page = await system.visit(path, { as: 'professional' })
    await page.routeWebSocket('**/socket', socket => {
      const server = socket.connectToServer()
      socket.onMessage(message => {
        if (!/"name":"(stripe|count|getFirst)/.test(String(message))) server.send(message)
      })
    })
    await page.reload()
    await page.getByRole('heading', { level: 1 }).waitFor()
    await page.waitForTimeout(500)
    expect(await page.locator('.loading-overlay').count()).toBe(0)
  },
)

describe('on a phone', () => {
  it('a trainer starts the app from a link, which opens its page instead of the home page', async () => {
    const page = await system.visit('/', { as: 'professional', phone: true })
    await page.addInitScript(() => {
      const universallink = 'https://app.example.com'
      const phoneShell: Pick<PhoneShell, 'on' | 'readConfiguration'> = {
        on: (event: string, listener: (address: string) => void) =>
          event === 'universalLink' && listener(`${universallink}/clientes/etiquetas`),
        readConfiguration: async () => ({ universallink }),
      }
      Object.assign(window, { phoneShell })
    })
    await page.reload()
    await page.getByRole('heading', { name: 'Etiquetas' }).waitFor()
  })

  it('a trainer follows a link to another tab in the app, and it opens once, in the phone’s browser', async () => {
    const page = await system.visit('/mi-web', { as: 'professional', phone: true })
    await page.evaluate(() => (localStorage.phoneApp = '{}'))
    await page.reload()
    const opened = () => page.evaluate(() => window.phoneAppPlayer!.opened.map(({ address }) => address))
    const link = page.locator('#seePage')
    await link.click()
    expect(await opened()).toEqual([await link.getAttribute('href')])
    await page.goto(system.address('/pagos/facturas'))
    await page
      .getByRole('link', { name: /Descargar/ })
      .first()
      .click()
    expect(await opened()).toEqual([expect.stringMatching(/\.pdf$/)])
    await page.goto(system.address('/pagos/resumen'))
    await page.getByRole('button', { name: 'Abrir el panel de la cuenta' }).click()
    await expect.poll(opened).toEqual([expect.stringContaining('/express/dashboard/')])
    expect(page.context().pages()).toHaveLength(1)
    await page.setViewportSize({ width: 1024, height: 768 })
    await page.goto(system.address('/pagos/externos'))
    await page
      .getByRole('button', { name: /^Acciones/ })
      .first()
      .click()
    await page.getByRole('menuitem', { name: 'Ver' }).waitFor()
    expect(await page.getByRole('menuitem', { name: 'Exportar' }).count()).toBe(0)
  })

  it('a trainer uses the back arrow without a previous page, and the parent page opens', async () => {
    const page = await system.visit('/', { as: 'professional', phone: true })
    for (const [path, above] of [
      ['/biblioteca/entrenamientos/sampleWorkoutEmpty', '/biblioteca/entrenamientos'],
      ['/clientes/sampleClient01/documentos/acceso', '/clientes/sampleClient01/documentos'],
      ['/clientes/leads', '/clientes'],
    ]) {
      const opened = await page.context().newPage()
      await opened.goto(system.address(path!))
      const back = opened.getByRole('button', { name: 'Volver' })
      await back.waitFor()
      await opened.locator('.loading-state').waitFor({ state: 'detached' })
      await back.click()
      await opened.waitForURL(`**${above}`)
    }
  })

  it('a trainer opens another section of the library from its menu', async () => {
    const page = await system.visit('/biblioteca/ejercicios', { as: 'professional', phone: true })
    await page.getByRole('button', { name: 'Ejercicios', exact: true }).click()
    await page.getByRole('link', { name: 'Nutrición' }).click()
    await page.waitForURL('**/biblioteca/nutricion')
    expect(await page.locator('#navbarMobile').count()).toBe(0)
  })

  it('a user types, and menus, notices and buttons stay above the keyboard', async () => {
    const page = await system.visit('/design-system', { phone: true })
    await page.getByText('Components').click()
    await page.getByLabel('Piece').selectOption('Kit')
    const visibleHeight = 420
    await openKeyboard(page, visibleHeight)
    const expectInSight = async (target: Locator) => {
      await target.waitFor()
      const hidden = () =>
        target.evaluate((element, height) => {
          const { top, bottom } = element.getBoundingClientRect()
          return Math.round(Math.max(0, -top, bottom - height))
        }, visibleHeight)
      await expect.poll(hidden).toBe(0)
    }

    await page.getByLabel('One of 5,000').click()
    await expectInSight(page.getByRole('combobox', { name: 'Buscar' }))
    await expectInSight(page.getByRole('dialog', { name: 'One of 5,000' }))
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Success toast' }).click()
    await expectInSight(page.locator('.toast'))
    await page.getByRole('button', { name: 'Long content' }).click()
    await expectInSight(page.getByRole('button', { name: 'A dialog over this one' }))
  })

  it('a client types into a field, which stays above the keyboard and the fixed button', async () => {
    const page = await system.visit('/metricas/nuevas', { as: 'client', phone: true })
    const field = page.getByLabel('Gemelo izquierdo')
    await field.click()
    await openKeyboard(page, 500)
    const button = page.getByRole('button', { name: 'Guardar' })
    const distance = async () => (await button.boundingBox())!.y - (await field.boundingBox())!.y
    await expect.poll(distance).toBeGreaterThan(44)
  })
})

it('a visitor’s browser runs scripts and frames of known services, and blocks all others', async () => {
  const page = await system.visit('/acceso')
  await page.route(/^https:/, route => route.fulfill({ contentType: 'text/javascript', body: '' }))
  const sources = [
    ['script', 'https://js.stripe.com/v3/'],
    ['script', 'https://js.hs-scripts.com/1.js'],
    ['script', 'https://www.googletagmanager.com/gtag/js'],
    ['script', 'https://connect.facebook.net/en_US/fbevents.js'],
    ['script', 'https://widget.intercom.io/widget/1'],
    ['iframe', 'https://www.youtube.com/embed/1'],
    ['iframe', 'https://player.vimeo.com/video/1'],
    ['script', 'https://elsewhere.example/'],
    ['iframe', 'https://elsewhere.example/'],
  ] as const
  const loaded = await page.evaluate(
    all =>
      Promise.all(
        all.map(([tag, src]) => {
          const element = Object.assign(document.createElement(tag), { src })
          document.body.append(element)
          return new Promise<boolean>(resolve => {
            // A blocked iframe also fires `load`. The event that reports the blocking comes a little later.
            element.onload = () => setTimeout(() => resolve(true), tag === 'iframe' ? 1000 : 0)
            element.onerror = () => resolve(false)
            document.addEventListener('securitypolicyviolation', ({ effectiveDirective, blockedURI }) => {
              if (effectiveDirective === 'frame-src' && src.startsWith(blockedURI)) resolve(false)
            })
          })
        }),
      ),
    sources,
  )
  expect(sources.filter((_, at) => !loaded[at])).toEqual(sources.slice(-2))
})

it.each([
  [
    'professional',
    [
      ...['/agenda', '/agenda/dia', '/agenda/sesiones', '/agenda/sesiones-en-vivo', '/inicio-profesional'],
      ...['/mas-profesional', '/referidos', '/pagos/cuenta', '/academy-home', '/academy-home/detail'],
      ...['/academy-home/pack', '/biblioteca/documentos', '/biblioteca/documentos/new'],
      ...['planificacion', 'nutricion', 'nutricion/nueva'].map(part => `/clientes/sampleClient01/${part}`),
    ],
  ],
  ['client', ['/mas', '/nutricion', '/nutricion/plan', '/upgrade-shop', '/productos', '/chat']],
] as const)('a %s opens pages, and each has one main heading and a unique title', async (as, paths) => {
  const titlesIn = async (phone: boolean) => {
    const page = await system.visit('/', { as, phone })
    const titles = new Set<string>()
    for (const path of paths) {
      await page.goto(system.address(path))
      await page.locator('main h1:visible, .page-frame h1:visible').first().waitFor()
      await expect.poll(() => page.locator('h1:visible').count(), { message: path }).toBe(1)
      await expect.poll(async () => titles.has(await page.title()), { message: path }).toBe(false)
      titles.add(await page.title())
    }
  }
  await Promise.all([titlesIn(true), titlesIn(false)])
})
