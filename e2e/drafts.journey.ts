import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, signIn, address } = startSystem()

it.each([
  ['Workouts', 'sampleWorkoutLegs', 'entrenamientos/sampleWorkoutLegs'],
  ['NutritionPlans', 'sampleNutrition', 'nutricion'],
  ['Programs', 'sampleProgramStrength', 'programas/sampleProgramStrength'],
  ['ProgramsNutrition', 'sampleNutritionProgramLoad', 'programas-de-nutricion/sampleNutritionProgramLoad'],
] as const)(
  'a trainer saves a draft of %s after a colleague’s change, and chooses which value stays',
  async (kind, _id, path) => {
    const stored = () => db[kind].findOne(_id) as { name: string; description?: string }
    const page = await visit(`/biblioteca/${path}`, { as: 'professional' })
    page.on('dialog', dialog => void dialog.accept())
    if (path === 'nutricion') {
      await page.getByRole('row', { name: stored().name }).getByRole('button', { name: 'Acciones' }).click()
      await page.getByRole('menuitem', { name: 'Editar' }).click()
    }
    // The editor of a nutrition plan shows the name of the plan first, then the names of its meals.
    const names = page.getByRole('textbox', { name: 'Nombre' })
    await (path === 'nutricion' ? names.first() : names.last()).fill('Cambio de ayer')
    await page.waitForTimeout(600)
    transaction(() =>
      db[kind].change(_id, item =>
        Object.assign(item, { name: 'Sin saltos', description: 'Lesión de rodilla' }),
      ),
    )

    await page.reload()
    if (path === 'nutricion') await answer(page, 'Continuar')
    await page.getByText('Sigues donde lo dejaste').waitFor()
    const save = async () => {
      await page.getByRole('button', { name: 'Guardar', exact: true }).last().click()
      if (kind === 'Programs') await answer(page, 'Solo en la biblioteca')
      await page.getByText('Ahora pone: Sin saltos').waitFor()
    }
    await save()
    await page.keyboard.press('Escape')
    expect(stored().name).toBe('Sin saltos')
    await save()
    await answer(page, 'Guardar lo mío')
    await expect.poll(stored).toMatchObject({ name: 'Cambio de ayer', description: 'Lesión de rodilla' })
  },
)

it('a trainer finds typed text after a reload and a sign-out, and a colleague on the same device does not', async () => {
  const open = async (page: Page) => {
    await page.goto(address('/agenda/sesiones'))
    await page.getByRole('button', { name: 'Nueva sesión' }).first().click()
    return page.getByRole('dialog', { name: 'Nueva sesión' }).getByLabel('Título')
  }
  const page = await visit('/agenda', { as: 'professional', phone: true })
  // New sessions begin at the next hour. If this changes, the draft is only offered, and not restored.
  await page.clock.setFixedTime(new Date())
  page.on('dialog', dialog => void dialog.accept())
  await (await open(page)).fill('Prueba de esfuerzo')
  await page.waitForTimeout(500)
  const expectTyped = async () => {
    const title = await open(page)
    await page.getByText('Sigues donde lo dejaste').waitFor()
    expect(await title.inputValue()).toBe('Prueba de esfuerzo')
  }
  await expectTyped()

  const signOut = async () => {
    const other = await page.context().newPage()
    await other.goto(address('/mas-profesional'))
    await other.getByText('Cerrar sesión', { exact: true }).click()
    await page.waitForURL('**/acceso**')
  }
  await signOut()
  await signIn(page, 'collaborator')
  const colleagueTitle = await open(page)
  await page.waitForTimeout(500)
  expect(await colleagueTitle.inputValue()).toBe('')
  await signOut()
  await signIn(page, 'professional')
  await expectTyped()
})

it('a trainer types into a copy of an item, and finds the text only in that copy', async () => {
  const page = await visit('/agenda', { as: 'professional' })
  page.on('dialog', dialog => void dialog.accept())
  const titleAt = async (path: string) => {
    await page.goto(address(path))
    if (path.includes('/duplicate')) await page.getByRole('button', { name: 'Qué es' }).click()
    const title = page.getByRole('textbox', { name: 'Título' })
    await title.waitFor()
    await page.waitForTimeout(500)
    return title
  }
  const idOf = (title: string) => db.LiveSessions.findOne({ title })!._id
  const [group, single, offer] = [
    idOf('HIIT en grupo'),
    idOf('Fuerza con María'),
    db.Appointments.findOne({})!._id,
  ]
  for (const [copy, ...others] of [
    [
      `/agenda/crear/duplicate?liveSession=${group}`,
      `/agenda/crear/duplicate?liveSession=${single}`,
      `/agenda/crear/edit?liveSession=${group}`,
    ],
    [`/agenda/citas/crear?copy=${offer}`, `/agenda/citas/crear?edit=${offer}`],
  ]) {
    await (await titleAt(copy!)).fill('Para Lucía')
    await page.waitForTimeout(500)
    for (const other of others) {
      expect(await (await titleAt(other)).inputValue()).not.toBe('Para Lucía')
      expect(await page.getByText('dejaste').count()).toBe(0)
    }
    expect(await (await titleAt(copy!)).inputValue()).toBe('Para Lucía')
  }
})

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

it('a trainer restores text that was typed into one part of a group, after saving another part', async () => {
  const page = await visit('/clientes/grupos', { as: 'professional' })
  page.on('dialog', dialog => void dialog.accept())
  const name = page.getByLabel('Nombre del grupo')
  const edit = async (part: string) => {
    await page.goto(address('/clientes/grupos'))
    await page.getByText('Entrenamos en el parque').first().click()
    await press(page, 'Información del grupo')
    await press(page, part)
  }
  await edit('Editar la información')
  await name.fill('Entrenamos en otoño')
  await page.waitForTimeout(500)
  await edit('Editar los permisos')
  await page.getByText('Solo el propietario del equipo').click()
  await press(page, 'Guardar')
  const stored = () => db.CommunityGroups.findOne('sampleGroupPark')!
  await expect.poll(() => stored().permissions!.contentOwner).toBe('professional')
  expect(stored().name).toBe('Entrenamos en el parque')
  await edit('Editar la información')
  await page.getByRole('button', { name: 'Recuperar' }).dblclick()
  await press(page, 'Guardar')
  await expect.poll(() => stored().name).toBe('Entrenamos en otoño')
})

it('a trainer fills in a form, and is not offered the draft of a new form from the same dialog', async () => {
  const page = await visit('/biblioteca/formularios', { as: 'professional' })
  page.on('dialog', dialog => void dialog.accept())
  await press(page, 'Nuevo formulario')
  await page.getByRole('dialog').getByLabel('Nombre').fill('Descanso')
  await page.waitForTimeout(500)
  await page.goto(address('/clientes/sampleClient02/informacion'))
  await page.locator('#formOptions').click()
  await page.getByRole('option').first().click()
  await page.locator('#showForm').click()
  await page.locator('#doFormBtn').click()
  await page.getByRole('dialog').getByRole('textbox').first().waitFor()
  await page.waitForTimeout(500)
  expect(await page.getByText('dejaste').count()).toBe(0)
})

it('a trainer continues to edit the last post, and sees the notice about the draft without scrolling', async () => {
  const page = await visit('/clientes/grupos', { as: 'professional' })
  page.on('dialog', dialog => void dialog.accept())
  const openGroup = () => page.getByText('Reto de primavera').first().click()
  const edit = async () => {
    await page.locator('.professionalMsg', { hasText: 'El domingo' }).getByLabel('Opciones').click()
    await page.getByRole('menuitem', { name: 'Editar' }).click()
  }
  await openGroup()
  await page.getByPlaceholder('Escribe aquí').fill('El domingo')
  await page.keyboard.press('Enter')
  await edit()
  await page.getByRole('textbox', { name: 'Editar' }).fill('El sábado')
  await page.waitForTimeout(500)
  await page.reload()
  await openGroup()
  await edit()
  const notice = page.getByText('Sigues donde lo dejaste')
  const isSeen = (element: Element) => {
    const { x, y } = element.getBoundingClientRect()
    return element.contains(document.elementFromPoint(x + 5, y + 5))
  }
  await expect.poll(() => notice.evaluate(isSeen)).toBe(true)
})

it('a team member saves a draft of the own profile after a change elsewhere, and chooses which value stays', async () => {
  const page = await visit('/perfil-profesional#myAccount', { as: 'collaborator' })
  page.on('dialog', dialog => void dialog.accept())
  const text = page.getByLabel('Sobre ti')
  await text.fill('Corro maratones')
  await page.waitForTimeout(500)
  const { _id } = db.Professionals.findOne({ 'personalData.email': 'collaborator@example.com' })!
  const storedDescription = () => db.Professionals.findOne(_id)!.personalData!.description
  transaction(() => db.Professionals.change(_id, own => void (own.personalData!.description = 'Nado')))
  await page.reload()
  await page.getByRole('button', { name: 'Recuperar' }).click()
  await page.locator('#updateAccount').getByRole('button', { name: 'Guardar' }).click()
  await page.getByText('Ahora pone: Nado').waitFor()
  expect(storedDescription()).toBe('Nado')
  await answer(page, 'Guardar lo mío')
  await expect.poll(storedDescription).toBe('Corro maratones')
})

it('a trainer selects a language offline and closes the page, and the language stays the same', async () => {
  const page = await visit('/perfil-profesional#settings', { as: 'professional' })
  await page.getByRole('button', { name: 'Idioma' }).click()
  await page.context().setOffline(true)
  await page.getByText('Sin conexión').waitFor()
  await page.getByLabel('Idioma').last().selectOption('en')
  await page.waitForTimeout(500)
  const reopenedPage = await page.context().newPage()
  await page.close()
  await reopenedPage.context().setOffline(false)
  await reopenedPage.goto(address('/perfil-profesional#settings'))
  await reopenedPage.getByLabel('Minutos antes de empezar').first().waitFor()
  await reopenedPage.waitForTimeout(1000)
  expect(await reopenedPage.getByRole('heading', { level: 1 }).innerText()).toBe('Ajustes de la cuenta')
})
