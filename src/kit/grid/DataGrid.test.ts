// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen, waitFor, within } from '@testing-library/vue'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useTexts } from '@/i18n/testing'
import type { Column } from './columns'
import DataGrid from './DataGrid.vue'

interface Client {
  _id: string
  name: string
  age?: number
  email: string
}

const client = (name: string, age?: number): Client => ({
  _id: name,
  name,
  age,
  email: `${name.length}@mail.es`,
})
const many = Array.from({ length: 60 }, (_, at) => client(`Client ${at + 1}`, at))
const columns: Column<Client>[] = [
  { key: 'name', title: 'Name' },
  { key: 'age', title: 'Age' },
  { key: 'email', hidden: true },
]

const user = userEvent.setup()
const show = (rows: Client[], props = {}) =>
  render(DataGrid, { props: { label: 'Clients', rows, columns, ...props } as never })
const names = () =>
  screen
    .getAllByRole('row')
    .slice(1)
    .map(row => within(row).getAllByRole('cell')[0]!.textContent)

beforeAll(() => useTexts('es'))
afterEach(cleanup)

it.each([
  ['without accents', 'angel', ['Ángel']],
  ['by a hidden column', '7@mail', ['Begoña+']],
  ['literally', 'a+', ['Begoña+']],
  ['by words in any order', '7@mail bego', ['Begoña+']],
])('finds rows %s', async (_, text, found) => {
  show([client('Ángel'), client('Begoña+')])
  await user.type(screen.getByRole('searchbox'), text)
  expect(names()).toEqual(found)
})

it('announces to screen readers that a search has found nothing', async () => {
  show([client('Ángel'), client('Begoña+')])
  await user.type(screen.getByRole('searchbox'), 'zz')
  await waitFor(() =>
    expect(screen.getAllByRole('status').map(({ textContent }) => textContent)).toContain(
      'No hay resultados',
    ),
  )
})

it('sorts by locale and by number, with missing values last in both directions', async () => {
  show([client('Zoe', 9), client('Óscar'), client('ñu', 10), client('Nuria', -1)])
  await user.click(screen.getByRole('button', { name: 'Name' }))
  expect(names()).toEqual(['Nuria', 'ñu', 'Óscar', 'Zoe'])
  await user.click(screen.getByRole('button', { name: 'Age' }))
  expect(names()).toEqual(['Nuria', 'Zoe', 'ñu', 'Óscar'])
  await user.click(screen.getByRole('button', { name: 'Age' }))
  expect(names()).toEqual(['ñu', 'Zoe', 'Nuria', 'Óscar'])
  await user.click(screen.getByRole('button', { name: 'Age' }))
  expect(names()).toEqual(['Nuria', 'Zoe', 'ñu', 'Óscar'])
})

it('shows the search field and sort buttons only if there are several rows', () => {
  show([client('Zoe', 9)])
  expect(names()).toEqual(['Zoe'])
  expect(screen.queryByRole('searchbox')).toBeNull()
  expect(screen.queryByRole('button', { name: 'Name' })).toBeNull()
})

it('stays on the same page when rows change, and shows the last page if that page no longer exists', async () => {
  const { rerender } = show(many)
  await user.click(screen.getByRole('button', { name: 'Página siguiente' }))
  await user.click(screen.getByRole('button', { name: 'Página siguiente' }))
  expect(names()[0]).toBe('Client 51')
  await rerender({ rows: many.map(row => (row.name === 'Client 52' ? { ...row, name: 'Renamed' } : row)) })
  expect(names().slice(0, 2)).toEqual(['Client 51', 'Renamed'])
  await rerender({ rows: many.slice(0, 30) })
  expect(names()[0]).toBe('Client 26')
  await user.click(screen.getByRole('button', { name: 'Página 1' }))
  expect(names()[0]).toBe('Client 1')
  await user.click(screen.getByRole('button', { name: 'Página 2' }))
  screen.getByText('26–30 de 30')
})

it('selects single rows, a page or all rows, and deselects rows that no longer exist', async () => {
  let selected: string[] = []
  const { rerender } = show(many, {
    selected,
    'onUpdate:selected': (ids: string[]) => rerender({ selected: (selected = ids) }),
  })
  await user.click(screen.getByRole('checkbox', { name: 'Seleccionar Client 2' }))
  expect(selected).toEqual(['Client 2'])
  await user.click(screen.getByRole('checkbox', { name: 'Seleccionar esta página' }))
  expect(selected).toHaveLength(25)
  await user.click(screen.getByRole('button', { name: 'Seleccionar todo (60)' }))
  expect(selected).toHaveLength(60)
  await rerender({ rows: many.slice(0, 3) })
  await waitFor(() => expect(selected).toEqual(['Client 1', 'Client 2', 'Client 3']))
})

it('opens a row by a click on it or on its name, but not by a click on an action, which runs only once', async () => {
  const onOpenRow = vi.fn()
  const edit = vi.fn(() => new Promise(() => {}))
  show([client('Ana', 30)], {
    onOpenRow,
    actions: () => [{ label: 'Edit', icon: 'actions-edit-line', run: edit }],
  })
  await user.dblClick(screen.getByRole('button', { name: 'Edit: Ana' }))
  expect([edit.mock.calls.length, onOpenRow.mock.calls.length]).toEqual([1, 0])
  await user.click(screen.getByText('30'))
  await user.click(screen.getByRole('button', { name: 'Ana' }))
  expect(onOpenRow).toHaveBeenCalledTimes(2)
})

it('shows a table if all columns fit, and cards otherwise', async () => {
  let room = 0
  let resize: ResizeObserverCallback
  const Observer = class extends ResizeObserver {
    constructor(callback: ResizeObserverCallback) {
      super(callback)
      resize = callback
    }
  }
  vi.stubGlobal('ResizeObserver', Observer)
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockImplementation(() => room)
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockImplementation(() => Math.max(room, 900))
  const shapeAt = async (width: number) => {
    room = width
    resize([{ contentRect: { width } } as ResizeObserverEntry], undefined!)
    await nextTick()
    await nextTick()
    return screen.queryByRole('table') ? 'table' : 'cards'
  }
  show([client('Ana', 30)])
  const shapes = []
  for (const width of [1000, 890, 899, 900, 700, 1000]) shapes.push(await shapeAt(width))
  expect(shapes).toEqual(['table', 'cards', 'cards', 'table', 'cards', 'table'])
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('shows HTML in a value as text', () => {
  show([client('<img src=x onerror=alert(1)>')])
  expect(names()).toEqual(['<img src=x onerror=alert(1)>'])
  expect(document.querySelector('img')).toBeNull()
})

it('lets the server search and page the rows, and sends a search only when the user pauses typing', async () => {
  const onSearch = vi.fn()
  const onPage = vi.fn()
  const onPageSize = vi.fn()
  show(many.slice(0, 10), {
    mode: 'server',
    total: 60,
    pageSize: 10,
    longestPage: 1000,
    'onUpdate:search': onSearch,
    'onUpdate:page': onPage,
    'onUpdate:pageSize': onPageSize,
  })
  await user.selectOptions(screen.getByRole('combobox', { name: 'Filas por página' }), 'Todas')
  expect(onPageSize).toHaveBeenLastCalledWith(1000)
  await user.click(screen.getByRole('button', { name: 'Página siguiente' }))
  expect(onPage).toHaveBeenLastCalledWith(2)
  await user.type(screen.getByRole('searchbox'), 'zzz')
  expect(names()).toHaveLength(10)
  await waitFor(() => expect(onSearch.mock.calls).toEqual([['zzz']]))
  expect(onPage).toHaveBeenLastCalledWith(1)
})

it('shows the chosen page size after all rows were chosen, even if the list is now too long for one page', async () => {
  const list = { label: 'Clients', rows: many, columns, mode: 'server' as const, longestPage: 1000 }
  const { rerender } = show(many, { ...list, total: 60, pageSize: 10 })
  await rerender({ ...list, total: 1500, pageSize: 1000 })
  expect(screen.getByRole('combobox', { name: 'Filas por página' })).toHaveProperty('value', '1000')
})
