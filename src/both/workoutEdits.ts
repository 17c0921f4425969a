import type { SupersetMember, WorkoutItem } from './contract/workouts'
import { isRecord } from './frozen'
import { grouped } from './grouped'
import { isSame } from './sameness'
import { exerciseOf, idOfItem, withOwnIds } from './workoutItems'

// Edits of a workout are joined exercise by exercise: one that somebody has put into a superset is still the one that
// somebody else has changed, and stands in the workout once.

type Items = readonly WorkoutItem[]
type Versions<T> = [stored: T, start: T, edited: T]

/** An exercise, which reads the same in a superset as by itself, or whatever else stands in a workout. */
interface Part {
  /** The same in all versions. */
  readonly id: string
  readonly type?: unknown
  readonly status?: unknown
  readonly name_provisional?: unknown
  /** Of an exercise: its superset, or else its own series. */
  readonly stands?: { readonly superset?: string; readonly sets?: unknown }
}
type Parts = readonly Part[]

/** Of two places for which an exercise is asked, whether this one is in a superset. */
export const isInSuperset = (place: unknown) => isRecord(place) && !!place.superset

const isItem = (item: unknown) => isRecord(item) && !!item.type && !!(item.exerciseId ?? item.blockId)
export const areItems = (versions: readonly unknown[]): versions is Versions<Items | undefined> => {
  const lists = versions.map((items = []) => items)
  return lists.every(Array.isArray) && lists.some(items => items.length) && lists.flat().every(isItem)
}

const FIELDS = 'name_provisional url_provisional images_provisional thumbnailUrl target rest notes'.split(' ')
const inSuperset = (field: string) => `superset${field[0]!.toUpperCase()}${field.slice(1)}`
const AS_MEMBER = new Map(FIELDS.map(field => [field, inSuperset(field)]))
const BY_ITSELF = new Map(FIELDS.map(field => [inSuperset(field), field]))
const rename = (part: object, names: ReadonlyMap<string, string>) =>
  Object.fromEntries(Object.entries(part).map(([field, value]) => [names.get(field) ?? field, value]))

type Loose = { [field: string]: unknown; supersetExercises?: readonly SupersetMember[] }

const partsOf = (items: Items): Parts =>
  items.flatMap((item): Parts => {
    const id = idOfItem(item)
    const { exerciseId: _, blockId: _block, sets, supersetExercises = [], ...content } = item as Loose
    const members = supersetExercises.map(({ supersetExerciseId, ...member }) => ({
      ...{ type: 'simple', status: content.status, ...rename(member, BY_ITSELF) },
      ...{ id: `${id}/${supersetExerciseId}`, stands: { superset: id } },
    }))
    return [{ ...content, id, ...(item.type === 'simple' && { stands: { sets } }) }, ...members]
  })

/** As clashes name them: a superset is called by its exercises. */
export const namedParts = (items: Items) => {
  const parts = partsOf(items)
  return parts.map(part => {
    const members = parts.filter(({ stands }) => stands?.superset === part.id)
    return members.length
      ? { ...part, title: members.map(member => member.name_provisional).join(', ') }
      : part
  })
}

const itemIdOf = (id: string) => id.split('/').at(-1)!

const supersetOf = ({ stands }: Part) => stands?.superset ?? ''

/** By this, an exercise is known again that stands elsewhere, and a superset that somebody else has made of the same. */
const likenessOf = (part: Part, parts: Parts) => {
  const exercises = part.stands ? [part] : parts.filter(each => supersetOf(each) === part.id)
  const ids = exercises.map(({ id }) => exerciseOf(itemIdOf(id)))
  return ids.length ? [part.type, ...ids.sort()].join(' ') : part.id
}

/** With the ids by which the same parts are known from an earlier version, wherever they stood there. */
const withSameIds = (versions: readonly Parts[]) => {
  const known = new Map<string, string>()
  return versions.map(parts => {
    const standing = new Set(parts.map(({ id }) => id))
    const gone = grouped(
      [...known].filter(([id]) => !standing.has(id)),
      ([, likeness]) => likeness,
    )
    const moved = new Map(gone.map(alike => [alike[0][1], alike.map(([id]) => id)]))
    const ids = new Map(
      parts.map(part => {
        const likeness = likenessOf(part, parts)
        const id = (!known.has(part.id) && moved.get(likeness)?.shift()) || part.id
        return [part.id, { id, likeness }]
      }),
    )
    for (const { id, likeness } of ids.values()) if (!known.has(id)) known.set(id, likeness)
    return parts.map(({ stands, ...part }): Part => {
      const superset = ids.get(stands?.superset ?? '')?.id
      return { ...part, id: ids.get(part.id)!.id, stands: superset ? { superset } : stands }
    })
  })
}

const memberOf = ({ id, type: _, status: _ofAll, stands: _place, ...exercise }: Part) => ({
  ...rename(exercise, AS_MEMBER),
  supersetExerciseId: itemIdOf(id),
})

/**
 * A superset that one has taken apart, or away, and the other one has changed, stays only where somebody said so: then
 * it stays whole.
 */
const keepSupersets = (parts: Parts, [stored, start, edited]: Versions<Parts>): Parts => {
  const isIn = (version: Parts, { id }: Part) => version.some(part => part.id === id)
  const kept = parts.filter(
    part => part.type === 'superset' && isIn(start, part) && isIn(stored, part) !== isIn(edited, part),
  )
  return kept.reduce((all, superset) => {
    const keeper = isIn(stored, superset) ? stored : edited
    const members = keeper.filter(part => supersetOf(part) === superset.id)
    const isAsked = (part: Part) => !start.some(before => isSame(before, part))
    const whole = members.flatMap(member => {
      const part = all.find(({ id }) => id === member.id) ?? (isAsked(member) ? undefined : member)
      return part ? { ...part, stands: member.stands } : []
    })
    const others = all.filter(part => !isIn(members, part))
    return others.flatMap(part => (part.id === superset.id ? [part, ...whole] : part))
  }, parts)
}

/** An exercise whose superset nobody else is left in stands by itself again, as it did in another version. */
const releaseSingle = (parts: Parts, versions: Parts): Parts => {
  const members = parts.filter(supersetOf)
  const single = grouped(members, supersetOf).flatMap(([part, ...others]) => (others.length ? [] : part))
  return parts.map(part => {
    const isOwn = ({ id, stands }: Part) => id === part.id && !!stands && !stands.superset
    const former = single.includes(part) ? versions.find(isOwn) : undefined
    return former ? { ...part, stands: former.stands } : part
  })
}

/** Joins two edits of a workout's items, of which `merge` joins the parts. */
export const mergeItems = (
  [now = [], before = [], after = []]: Versions<Items | undefined>,
  merge: (versions: Versions<Parts>) => Parts,
) => {
  const versions = withSameIds([before, now, after].map(partsOf))
  const [start, stored, edited] = versions
  const known: Versions<Parts> = [stored!, start!, edited!]
  const merged = releaseSingle(keepSupersets(merge(known), known), [stored!, edited!, start!].flat())
  // What one of them has put into a superset stays there, also where the other one has taken that away.
  const found = new Map([...versions.flat(), ...merged].map(part => [part.id, part]))
  const standing = merged.filter(({ type }) => type !== 'superset')
  const items = grouped(standing, part => supersetOf(part) || part.id).map((parts): object => {
    const members = parts.filter(supersetOf)
    const [{ id, stands, ...content }] = parts
    if (members.length) {
      const { id: exerciseId, stands: _, ...superset } = found.get(supersetOf(members[0]!))!
      return { ...superset, exerciseId, supersetExercises: members.map(memberOf) }
    }
    if (stands) return { ...content, exerciseId: itemIdOf(id), sets: stands.sets }
    return { ...content, [content.type === 'block' ? 'blockId' : 'exerciseId']: id }
  })
  return withOwnIds(items as WorkoutItem[])
}
