import { expect, it } from 'vitest'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, address } = startSystem()

/** Pages with a dialog that has text fields, and the name of the button that opens it. */
const DIALOGS = [
  ['/pagos/planes', 'Nuevo plan'],
  ['/pagos/productos', 'Nuevo producto'],
  ['/pagos/cupones', 'Nuevo cupón'],
  ['/biblioteca/recetas', 'Nueva receta'],
  ['/biblioteca/alimentos', 'Nuevo alimento'],
  ['/biblioteca/ejercicios', 'Nuevo ejercicio'],
  ['/biblioteca/videos', 'Nuevo vídeo'],
  ['/biblioteca/formularios', 'Nuevo formulario'],
  ['/biblioteca/grupos-de-planes', 'Nuevo grupo'],
  ['/clientes/grupos', 'Nuevo grupo'],
  ['/agenda/tipos-de-sesion', 'Crear tipo'],
  ['/equipo', 'Invitar a alguien'],
] as const

it('a trainer closes dialogs with Escape, confirms if text was typed, and returns to the same button', async () => {
  const page = await visit('/inicio-profesional', { as: 'professional' })
  for (const [path, name] of DIALOGS) {
    const dialog = page.getByRole('dialog')
    const question = page.getByRole('alertdialog', { name: '¿Descartar los cambios?' })
    const opener = page.getByRole('button', { name, exact: true }).first()
    const hasFocus = () => opener.evaluate(button => button === document.activeElement)
    const place = `${path}: ${name}`

    await page.goto(address(path))
    await opener.click()
    await dialog.waitFor()
    await page.keyboard.press('Escape')
    await dialog.waitFor({ state: 'hidden' })
    expect(await hasFocus(), place).toBe(true)

    await page.keyboard.press('Enter')
    await dialog.getByRole('textbox').first().fill('Algo')
    await page.keyboard.press('Escape')
    await question.waitFor()
    await page.keyboard.press('Escape')
    await question.waitFor({ state: 'hidden' })
    expect(await dialog.isVisible(), place).toBe(true)
    await page.keyboard.press('Escape')
    await answer(page, 'Descartar')
    await dialog.waitFor({ state: 'hidden' })
    await expect.poll(hasFocus, { message: place }).toBe(true)
  }
})
