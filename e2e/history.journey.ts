import { it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

it('a trainer filters the history of sessions, and sees a new entry at once', async () => {
  const page = await system.visit('/agenda/actividad', { as: 'professional' })
  const waiting = page.getByText('espera una plaza en la sesión').first()
  await waiting.waitFor()

  await page.getByRole('button', { name: 'Filtros' }).click()
  await page.locator('label', { hasText: 'Reservas' }).click()
  await page.getByRole('button', { name: 'Aplicar' }).click()
  await waiting.waitFor({ state: 'detached' })

  const [{ _id, ...entry }] = db.ActivityHistory.find({ type: 'book', doneBy: 'professional' }) as [
    ReturnType<typeof db.ActivityHistory.find>[number],
  ]
  transaction(() =>
    db.ActivityHistory.insert({
      ...entry,
      _id: `${_id}later`,
      ownerName: 'Otra Persona',
      createdAt: new Date(),
    }),
  )
  const row = page.getByRole('listitem').filter({ hasText: 'Otra Persona' })
  await row.getByRole('button').click()
  const dialog = page.getByRole('dialog', { name: entry.liveSession.title })
  await dialog.waitFor()

  const past = { date: new Date('2026-01-10T10:00:00Z'), participants: ['deletedClient'] }
  transaction(() => db.LiveSessions.change(entry.liveSession._id, draft => void Object.assign(draft, past)))
  await dialog.getByText('Los participantes ya no están entre tus clientes.').waitFor()
})
