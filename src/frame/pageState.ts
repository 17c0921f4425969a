/** Classes that elements switch on the page and that a device keeps, all users alike. */
const STORAGE_KEY = 'jq-toggleState'

const readStates = (): string[] | undefined => {
  try {
    const states: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? 'null')
    return Array.isArray(states) ? states : undefined
  } catch {
    return undefined
  }
}
const writeStates = (states: string[]) => localStorage.setItem(STORAGE_KEY, JSON.stringify(states))

export const StateToggler = {
  addState: (className: string) => writeStates([...(readStates() ?? []), className]),
  removeState(className: string) {
    const states = readStates()
    if (!states) return
    const at = states.indexOf(className)
    writeStates(at < 0 ? states : states.toSpliced(at, 1))
  },
  restoreState: (element: Element) => element.classList.add(...(readStates() ?? []).filter(Boolean)),
}

const fireResize = () => window.dispatchEvent(new Event('resize'))

const toggleState = (toggle: HTMLElement) => {
  const { toggleState: className, target: selector } = toggle.dataset
  const persists = !('noPersist' in toggle.dataset)
  if (className) {
    const targets = selector ? [...document.querySelectorAll(selector)] : [document.body]
    const wasOn = targets.some(target => target.classList.contains(className))
    for (const target of targets) target.classList.toggle(className, !wasOn)
    if (persists) StateToggler[wasOn ? 'removeState' : 'addState'](className)
  }
  // Calendars, charts and grids lay themselves out again in the changed space.
  fireResize()
}

const toggleFullScreen = async () => {
  if (!document.fullscreenEnabled) return console.warn('Fullscreen not enabled')
  await (document.fullscreenElement
    ? document.exitFullscreen()
    : document.documentElement.requestFullscreen())
}

const DELAY = 300

/** One listener serves every toggle of the page, also those that are drawn later. */
export const installPageState = () => {
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    const state = target.closest<HTMLElement>('[data-toggle-state]')
    if (state) toggleState(state)
    const resize = target.closest<HTMLElement>('[data-trigger-resize]')
    if (resize) setTimeout(fireResize, Number(resize.dataset.triggerResize) || DELAY)
    if (target.closest('[data-toggle-fullscreen]')) void toggleFullScreen()
  })
}

/** Each layout but the club's starts with the classes that the device keeps. */
export const initLayout = () => StateToggler.restoreState(document.body)
