// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { Offline, Refused } from '@/core/connection/errors'
import { closeDialog, KitDialog, openDialog } from '../dialogs'
import { FileUpload } from '.'

const { upload } = vi.hoisted(() => ({ upload: vi.fn() }))
vi.mock('@/core/connection', async () => ({
  ...(await import('@/core/connection/errors')),
  connection: { state: { value: 'online' } },
  upload,
}))

const photo = new File(['…'], 'photo.jpg', { type: 'image/jpeg' })
const logo = new File(['…'], 'logo.png', { type: 'image/png' })
const changed = vi.fn()
const area = () => screen.getByRole('group', { name: 'Photo' })
const progress = () => screen.queryByRole('progressbar')

beforeEach(() => {
  upload.mockReset()
  changed.mockReset()
  render(FileUpload, { props: { label: 'Photo', 'onUpdate:modelValue': changed } })
})
afterEach(cleanup)

it('uploads a file that is chosen, dropped or pasted', async () => {
  upload.mockResolvedValue({ _id: 'stored' })
  const input = area().querySelector('input')!
  await userEvent.upload(input, photo)
  await fireEvent.drop(area(), { dataTransfer: { files: [logo] } })
  await fireEvent.paste(area(), { clipboardData: { files: [photo] } })
  expect(upload.mock.calls.map(([, file]) => file)).toEqual([photo, logo, photo])
  await vi.waitFor(() => expect(changed).toHaveBeenLastCalledWith('stored'))
  expect(progress()).toBeNull()
})

it('shows the stored picture again when the model gets its old id back', async () => {
  cleanup()
  const stored = (id: string) => ({ label: 'Photo', modelValue: id, picture: `/${id}.jpg` })
  const { rerender } = render(FileUpload, { props: { ...stored('old'), 'onUpdate:modelValue': changed } })
  const shown = () => area().querySelector('img')!.getAttribute('src')
  upload.mockResolvedValue({ _id: 'new' })
  await fireEvent.drop(area(), { dataTransfer: { files: [photo] } })
  await vi.waitFor(() => expect(changed).toHaveBeenCalledWith('new'))
  await rerender(stored('new'))
  expect(shown()).toMatch(/^blob:/)
  await rerender(stored('old'))
  expect(shown()).toBe('/old.jpg')
})

it('shows why a file was refused, and accepts the next one', async () => {
  const list = new File(['…'], 'clients.csv', { type: 'text/csv' })
  await fireEvent.drop(area(), { dataTransfer: { files: [list] } })
  expect((await screen.findByRole('alert')).textContent).toBe('kit.upload.NOPICTURE')
  expect(upload).not.toHaveBeenCalled()
  upload.mockRejectedValueOnce(new Refused('size', 'Too large')).mockResolvedValueOnce({ _id: 'stored' })
  await fireEvent.drop(area(), { dataTransfer: { files: [photo] } })
  expect((await screen.findByRole('alert')).textContent).toBe('Too large')
  await fireEvent.drop(area(), { dataTransfer: { files: [logo] } })
  await vi.waitFor(() => expect(changed).toHaveBeenCalledWith('stored'))
  expect(screen.queryByRole('alert')).toBeNull()
})

it('cancels an upload when the user chooses another file', async () => {
  const answers: ((document: object) => void)[] = []
  upload.mockImplementation(() => new Promise(resolve => answers.push(resolve)))
  await fireEvent.drop(area(), { dataTransfer: { files: [photo] } })
  await fireEvent.drop(area(), { dataTransfer: { files: [logo] } })
  expect(upload.mock.calls[0]![3].signal.aborted).toBe(true)
  answers[0]!({ _id: 'older' })
  await vi.waitFor(() => expect(progress()).not.toBeNull())
  expect(changed).not.toHaveBeenCalled()
  answers[1]!({ _id: 'newer' })
  await vi.waitFor(() => expect(changed.mock.calls).toEqual([['newer']]))
})

it('no longer makes the form wait when the field disappears during an upload', async () => {
  cleanup()
  const waits = vi.fn()
  const { unmount } = render(FileUpload, { props: { label: 'Photo', 'onUpdate:uploading': waits } })
  upload.mockReturnValue(new Promise(() => {}))
  await fireEvent.drop(area(), { dataTransfer: { files: [photo] } })
  expect(waits).toHaveBeenLastCalledWith(true)
  unmount()
  expect(waits).toHaveBeenLastCalledWith(false)
})

it('shows its instructions below a placeholder, and the error of the form', async () => {
  cleanup()
  const props = { label: 'Photo', error: 'Add a photo' }
  render(FileUpload, { props, slots: { placeholder: '<img alt="A figure">' } })
  const button = screen.getByRole('button', { name: /^Photo/ })
  expect([screen.getByAltText('A figure'), screen.getByText('kit.upload.CHOOSE')]).toSatisfy(shown =>
    shown.every((element: Element) => button.contains(element)),
  )
  expect(button.getAttribute('aria-invalid')).toBe('true')
  expect(screen.getByRole('alert').textContent).toBe('Add a photo')
})

it('uploads a photo again, with the same id, if the connection was lost', async () => {
  vi.useFakeTimers()
  upload.mockRejectedValueOnce(new Offline()).mockResolvedValueOnce({ _id: 'stored' })
  await fireEvent.drop(area(), { dataTransfer: { files: [photo] } })
  await vi.advanceTimersByTimeAsync(100)
  expect(screen.getByText('kit.waiting.OFFLINE')).toBeTruthy()
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  expect(changed).toHaveBeenCalledWith('stored')
  const [first, second] = upload.mock.calls.map(([, file, , { id }]) => [file, id])
  expect(second).toEqual(first)
})

it('cancels an upload when its dialog closes', async () => {
  cleanup()
  const field = () => h(FileUpload, { label: 'Photo', 'onUpdate:modelValue': changed })
  render(defineComponent(() => () => h(KitDialog, { id: 'sampleLong' }, field)))
  openDialog('sampleLong')
  await nextTick()
  let arrive = (_document: object) => {}
  upload.mockReturnValueOnce(new Promise(resolve => (arrive = resolve)))
  await fireEvent.drop(area(), { dataTransfer: { files: [photo] } })
  await closeDialog('sampleLong')
  arrive({ _id: 'late' })
  await new Promise(resolve => setTimeout(resolve))
  expect(changed).not.toHaveBeenCalled()
})
