/** Draws components outside of the visible page, to print them or to send them by email. */
import { createApp, nextTick, type Component } from 'vue'
import type { Client } from '@/both/contract/clients'
import { call, callQuietly } from '@/core/connection'
import { professional } from '@/core/whoAmI'
import { runInLanguage } from '@/i18n'
import { waitForStills } from '../media/videoSites'

const MAX_WAIT = 10_000
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
const nextEvent = (target: EventTarget, name: string) =>
  new Promise(resolve => target.addEventListener(name, resolve, { once: true }))

/** Resolves when a picture has loaded or failed. */
const waitForPicture = (picture: HTMLImageElement) =>
  picture.complete || Promise.race([nextEvent(picture, 'load'), nextEvent(picture, 'error')])

const waitForPictures = async (region: HTMLElement) => {
  await waitForStills()
  await nextTick()
  await Promise.all([...region.querySelectorAll('img')].map(waitForPicture))
  // Waits again, because a picture that could not be loaded may have been replaced by another picture.
  await nextTick()
  await Promise.all([...region.querySelectorAll('img')].map(waitForPicture))
}

/** Mounts a component out of sight, waits up to 10 seconds for its pictures, and passes its element to `use`. */
const withRenderedComponent = async <Props extends object, Result>(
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
    await Promise.race([waitForPictures(region), pause(MAX_WAIT)])
    return await use(region)
  } finally {
    drawing.unmount()
    region.remove()
  }
}

/** Prints a component without the rest of the page. */
export const printComponent = <Props extends object>(component: Component<Props>, props: Props) =>
  withRenderedComponent(component, props, async () => {
    const page = document.documentElement
    page.classList.add('printing')
    // Some browsers do not send the event `afterprint`. In these browsers, the next press shows that printing has
    // ended.
    const ended = Promise.race([nextEvent(window, 'afterprint'), nextEvent(window, 'pointerdown')])
    window.print()
    await ended
    page.classList.remove('printing')
  })

type Recipient = Pick<Client, '_id'>

/**
 * Sends an email to a client. `write` returns the content and the subject. While `write` runs, all texts are in the
 * client's language.
 */
export const mailTo = async ({ _id }: Recipient, write: () => readonly [page: string, subject: string]) => {
  const mail = await runInLanguage(await callQuietly('languageOfClient', _id), write)
  await call('sendPrint', { _id }, professional.value, ...mail)
}

/**
 * Sends an email with a component as its content. The component has to use `style` attributes, because the style sheets
 * of the page are not sent. Default subject: the heading of the component.
 */
export const mailComponent = <Props extends object>(
  client: Recipient,
  component: Component<Props>,
  props: Props,
  subject = ' ',
) =>
  withRenderedComponent(component, props, region =>
    mailTo(client, () => {
      for (const picture of region.querySelectorAll('img')) picture.setAttribute('src', picture.src)
      return [region.innerHTML, subject]
    }),
  )
