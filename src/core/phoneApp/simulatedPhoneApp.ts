import type { PhoneShell } from './phoneApp'

/** Controls the simulated phone app, from the browser's console or from a test. */
interface PhoneAppControls {
  resume(): void
  openLink(address: string): void
  openNotification(data?: Record<string, unknown>): void
  /** The addresses that the page has opened in a browser outside of the app. */
  readonly opened: { address: string; target: string; options: string }[]
  readonly isAwake: boolean
}

declare global {
  interface Window {
    phoneAppPlayer?: PhoneAppControls
  }
}

const readSettings = (): Record<string, string> | undefined => {
  try {
    return JSON.parse(localStorage.getItem('phoneApp') ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}

/**
 * Simulates the phone app in a browser, to test push notifications, resuming and links. Active if the local storage
 * holds the app's configuration: `localStorage.phoneApp = '{"onesignalappid":"trial"}'`.
 */
export const simulatePhoneShell = (): PhoneShell | undefined => {
  const settings = readSettings()
  if (!settings) return undefined
  const events = new EventTarget()
  const opened: PhoneAppControls['opened'] = []
  let isAwake = false
  const dispatch = (event: string, detail?: unknown) =>
    events.dispatchEvent(new CustomEvent(event, { detail }))
  const listen = (event: string, listener: (detail: never) => void) =>
    events.addEventListener(event, dispatched => listener((dispatched as CustomEvent).detail as never))

  window.phoneAppPlayer = {
    resume: () => dispatch('resume'),
    openLink: address => dispatch('universalLink', address),
    openNotification: data => dispatch('notification', data),
    opened,
    get isAwake() {
      return isAwake
    },
  }
  return {
    on: listen,
    readConfiguration: async keys => Object.fromEntries(keys.map(key => [key, settings[key]])),
    packageName: async () => settings.packageName ?? 'trial.app',
    openBrowser: (address, target, options) => void opened.push({ address, target, options }),
    keepAwake: async awake => void (isAwake = awake),
    push: {
      setLogLevel() {},
      startInit() {},
      handleNotificationOpened: handler => listen('notification', handler),
      endInit() {},
      getIds: async () => ({ userId: settings.pushId ?? 'trial-device' }),
    },
  }
}
