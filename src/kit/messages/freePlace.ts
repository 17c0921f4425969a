import { isMobile } from '../widths'

/** What people type in, or find at an edge: it does not scroll out from under a notice. */
const KEPT_CLEAR =
  'input, select, textarea, [contenteditable], h1, header, footer:not(.grid-pages), .bottom-bar, .popup-panel'
const AIMED_AT =
  'a, button, label, summary, [draggable=true], [role=button], [role=option], [role=tab], [role^=menuitem]'
/** A card in a list is larger than a notice, and can be pressed beside it. */
const LARGE = 64

const needOf = (element?: Element) => {
  if (element?.closest(KEPT_CLEAR)) return 10
  const aim = element?.closest<HTMLElement>(AIMED_AT)
  return aim ? Number(aim.offsetHeight < LARGE) : Number(!!element?.closest('h2, h3, h4'))
}

/** So close stand the spots that are looked at: nothing that is needed slips through. */
const STEP = { x: 20, y: 12 }
const GAP = 8

export interface Place {
  left: number
  bottom: number
}

/** Tells how much of what is needed would lie below the notices, spot by spot. */
const measuring = (notices: HTMLElement, room: DOMRect) => {
  const { offsetWidth: width, offsetHeight: height } = notices
  const known = new Map<string, number>()
  const needAt = (x: number, y: number) => {
    const spot = `${x} ${y}`
    const need =
      known.get(spot) ?? needOf(document.elementsFromPoint(x, y).find(element => !notices.contains(element)))
    known.set(spot, need)
    return need
  }
  return ({ left, bottom }: Place) => {
    let sum = 0
    const end = { x: room.left + left + width + GAP, y: room.bottom - bottom + GAP }
    for (let y = end.y; y > end.y - height - 2 * GAP - STEP.y; y -= STEP.y) {
      for (let x = end.x; x > end.x - width - 2 * GAP - STEP.x; x -= STEP.x) sum += needAt(x, y)
    }
    return sum
  }
}

/**
 * Where notices cover nothing that is needed: as low in the room as can be, on phones rather in the middle, at a desk
 * at the right. Where a page is full, they stay on what they cover least of.
 */
export const freePlace = (notices: HTMLElement, room: DOMRect, current?: Place): Place => {
  const free = { x: Math.max(0, room.width - notices.offsetWidth), y: room.height - notices.offsetHeight }
  const lefts = isMobile.value ? [free.x / 2, 0, free.x] : [free.x, 0, free.x / 2]
  const measure = measuring(notices, room)
  let best = current ?? { left: lefts[0]!, bottom: 0 }
  let least = best.bottom > free.y ? Infinity : measure(best)
  for (let bottom = 0; least && bottom <= free.y; bottom += STEP.y) {
    for (const left of lefts) {
      const covered = measure({ left, bottom })
      if (covered < least) [best, least] = [{ left, bottom }, covered]
    }
  }
  return best
}
