// @vitest-environment happy-dom
import { fireEvent, render } from '@testing-library/vue'
import { beforeAll, describe, expect, it } from 'vitest'
import { ROUTES, router, type RouteName } from '@/core/routing'
import { useTexts } from '@/i18n/testing'
import Avatar from './Avatar.vue'
import {
  agendaMenu,
  clientFileSections,
  collaboratorMenu,
  isCurrent,
  librarySections,
  nutritionTabs,
  paymentsMenu,
  professionalMenu,
  professionalTabs,
  type MenuEntry,
} from './entries'
import { sectionOf } from './sections'

beforeAll(() => useTexts('es'))

const open = (name: RouteName, params: Record<string, string> = {}) => {
  router.currentRoute.value = { ...router.currentRoute.value, name, params }
}

describe('menus mark the entry of the current page', () => {
  it.each<[string, readonly MenuEntry[], RouteName, string[]]>([
    ['professional', professionalMenu, 'groups', ['Clientes']],
    ['professional', professionalMenu, 'appointments', ['Agenda']],
    ['professional', professionalMenu, 'libraryWorkoutsView', ['Biblioteca']],
    ['professional', professionalMenu, 'libraryDocumentsView', ['Biblioteca']],
    ['professional', professionalMenu, 'librarygroupNutritionPlan', []],
    ['professional', professionalMenu, 'libraryNutriPrograms', []],
    ['professional', professionalMenu, 'libraryValidate', []],
    ['collaborator', collaboratorMenu, 'groups', []],
    ['collaborator', collaboratorMenu, 'sessionsView', ['Agenda']],
    ['phone tabs', professionalTabs, 'libraryProgramsNutritionView', ['Biblioteca']],
    ['phone tabs', professionalTabs, 'clientTags', ['Clientes']],
    ['phone tabs', professionalTabs, 'libraryValidate', ['Biblioteca']],
    ['side bar', librarySections, 'librarygroupNutritionPlan', ['Nutrición']],
    ['side bar', librarySections, 'libraryNutriPrograms', ['Programas']],
    ['nutrition tabs', nutritionTabs, 'librarygroupNutritionPlan', ['Grupos de planes']],
    ['client file', clientFileSections, 'clientEvolution', ['Progreso']],
    ['agenda', agendaMenu, 'createAppointment', ['Citas']],
    ['payments', paymentsMenu, 'traloPaySummary', ['Cobros con tarjeta']],
  ])('%s menu on %3$s', (_, entries, routeName, marked) => {
    open(routeName)
    expect(entries.filter(isCurrent).map(entry => entry.label())).toEqual(marked)
  })
})

it('shows initials if the picture cannot be loaded', async () => {
  const { container } = render(Avatar, { props: { name: 'Ana Ruiz', imageId: 'face' } })
  expect(container.textContent).toBe('')
  await fireEvent.error(container.querySelector('img')!)
  expect(container.textContent).toBe('AR')
})

it.each<[string | undefined, RouteName, string | undefined, RouteName | undefined]>([
  ['', 'referrals', undefined, 'dashboardProfessional'],
  ['besideClients', 'groups', undefined, 'clients'],
  ['client', 'clientEvolution', ' - Progreso', 'clients'],
  ['client', 'clients', 'Clientes', 'clients'],
  ['personalArea', 'editProfileProfessional', 'Mi perfil', 'dashboardProfessional'],
  ['agenda', 'agenda', undefined, undefined],
  ['library', 'libraryRecipes', 'Recetas', 'dashboardProfessional'],
  ['library', 'libraryWorkoutsView', 'Entrenamientos', 'dashboardProfessional'],
  ['library', 'libraryNutriPrograms', 'Programas de nutrición', 'dashboardProfessional'],
  ['paymentsAddons', 'paymentsAddons', 'Productos', undefined],
  ['createEvent', 'createEvent', 'Crear evento', 'agenda'],
  [undefined, 'agenda', undefined, undefined],
])('the phone bar of section "%s" on %s shows "%s" and goes back to %s', (area, routeName, text, back) => {
  open(routeName, { type: 'duplicate' })
  expect([sectionOf(area).text?.(), sectionOf(area).back]).toEqual([text, back])
})

it('gives every route a different address', () => {
  const paths = Object.values(ROUTES).map(([path]) => path.replace(/:\w+/g, ':'))
  expect(new Set(paths).size).toBe(paths.length)
})
