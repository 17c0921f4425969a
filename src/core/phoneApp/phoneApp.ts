/**
 * The functions of the phone app, in which the page can run: push notifications, links that open the app, the in-app
 * browser, and keeping the screen on. In a browser, `phoneApp.isPresent` is false, and most functions throw.
 */
import { isApple } from './device'
import { simulatePhoneShell } from './simulatedPhoneApp'

type OpenedNotification = Record<string, unknown> | undefined

/** The interface of the phone app, which sets `window.phoneShell` before the page starts. */
export interface PhoneShell {
  on(event: 'resume', listener: () => void): void
  on(event: 'universalLink', listener: (address: string) => void): void
  readConfiguration(keys: string[]): Promise<Record<string, string | undefined>>
  packageName(): Promise<string>
  openBrowser(address: string, target: '_blank' | '_system', options: string): void
  keepAwake(awake: boolean): Promise<void>
  push: {
    setLogLevel(levels: { logLevel: number; visualLevel: number }): void
    startInit(applicationId: string): void
    /** The handler gets the data of a notification that the user has tapped. */
    handleNotificationOpened(handler: (data: OpenedNotification) => void): void
    endInit(): void
    getIds(): Promise<{ userId: string }>
  }
}

declare global {
  interface Window {
    phoneShell?: PhoneShell
  }
}

const findShell = () => {
  if (typeof window === 'undefined') return undefined
  return window.phoneShell ?? simulatePhoneShell()
}
const shell = findShell()

const requireShell = () => {
  if (!shell) throw new Error('The page does not run in the phone app')
  return shell
}

export const phoneApp = {
  isPresent: !!shell,
  onResume: (listener: () => void) => requireShell().on('resume', listener),
  onUniversalLink: (listener: (address: string) => void) => requireShell().on('universalLink', listener),
  readConfiguration: async <K extends string>(keys: K[]) =>
    (await requireShell().readConfiguration(keys)) as Partial<Record<K, string>>,
  packageName: async () => requireShell().packageName(),
  /** Keeps the screen on until `keepAwake(false)`. Does nothing in a browser. Errors are ignored. */
  keepAwake: async (awake: boolean) => {
    await shell?.keepAwake(awake).catch(() => {})
  },
  openInAppBrowser: (address: string, target: '_blank' | '_system', options: string) =>
    requireShell().openBrowser(address, target, options),
  /** Starts push notifications, and returns this device's id at the push service. */
  startPush(applicationId: string, opened: (data: OpenedNotification) => void) {
    const { push } = requireShell()
    push.setLogLevel({ logLevel: 6, visualLevel: 0 })
    push.startInit(applicationId)
    push.handleNotificationOpened(opened)
    push.endInit()
    return push.getIds()
  },
}

/** Opens a web address outside of the page: in the browser of the phone, or in a new tab. */
export const openAddress = (address: string) => {
  if (!/^https?:\/\//i.test(address)) return
  if (!shell) window.open(address, '_blank', 'noopener')
  else shell.openBrowser(address, isApple() ? '_blank' : '_system', 'location=yes')
}
