import { createApp, nextTick, type Component } from 'vue'
import type { Client } from '@/both/contract/clients'
import { call, callQuietly } from '@/core/connection'
import { professional } from '@/core/whoAmI'
import { writtenIn } from '@/i18n'
import { answeredSites } from '../media/videoSites'

const LONGEST_WAIT = 10_000
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
const heard = (target: EventTarget, name: string) =>
  new Promise(resolve => target.addEventListener(name, resolve, { once: true }))

/** One that cannot be loaded is waited for no longer than the others. */
const loaded = (picture: HTMLImageElement) =>
  picture.complete || Promise.race([heard(picture, 'load'), heard(picture, 'error')])

const picturesIn = async (region: HTMLElement) => {
  await answeredSites()
  await nextTick()
  await Promise.all([...region.querySelectorAll('img')].map(loaded))
  // A picture may have given way to another one.
  await nextTick()
  await Promise.all([...region.querySelectorAll('img')].map(loaded))
}

/** Draws something beside the page, out of sight, and uses it once its pictures are there. */
const withDrawing = async <Props extends object, Result>(
  component: Component<Props>,
  props: Props,
  use: (region: HTMLElement) => Result,
) => {
  const region = document.body.appendChild(document.createElement('div'))
  region.className = 'print-region'
  region.setAttribute('aria-hidden', 'true')
  const drawing = createApp(component, props as Record<string, unknown>)
  try {
    drawing.mount(region)
    await Promise.race([picturesIn(region), pause(LONGEST_WAIT)])
    return await use(region)
  } finally {
    drawing.unmount()
    region.remove()
  }
}

/** Prints a component alone, without the page. */
export const printDrawing = <Props extends object>(component: Component<Props>, props: Props) =>
  withDrawing(component, props, async () => {
    const page = document.documentElement
    page.classList.add('printing')
    // Where nothing tells of the end, the next touch does.
    const ended = Promise.race([heard(window, 'afterprint'), heard(window, 'pointerdown')])
    window.print()
    await ended
    page.classList.remove('printing')
  })

type Reader = Pick<Client, '_id'>

/** Mails to a client what `write` gives, in the client's language. */
export const mailTo = async ({ _id }: Reader, write: () => readonly [page: string, subject: string]) => {
  const mail = await writtenIn(await callQuietly('languageOfClient', _id), write)
  await call('sendPrint', { _id }, professional.value, ...mail)
}

/** Mails what a component draws: its styles have to stand in the elements. Without a subject, its heading is one. */
export const mailDrawing = <Props extends object>(
  client: Reader,
  component: Component<Props>,
  props: Props,
  subject = ' ',
) =>
  withDrawing(component, props, region =>
    mailTo(client, () => {
      for (const picture of region.querySelectorAll('img')) picture.setAttribute('src', picture.src)
      return [region.innerHTML, subject]
    }),
  )
