/**
 * Merges edits of a workout by different users, exercise by exercise. `edits.ts` calls `mergeItems`. If one user moves
 * an exercise into a superset and another user changes the exercise, the result contains the exercise once, with both
 * changes. For this, a workout is converted to a flat list of parts, in which the field `stands` contains the place of
 * an exercise.
 */
import type { SupersetMember, WorkoutItem } from './contract/workouts'
import { isRecord } from './frozen'
import { groupBy } from './groupBy'
import { isSame } from './sameness'
import { exerciseOf, idOfItem, withOwnIds } from './workoutItems'

type Items = readonly WorkoutItem[]
/** A value as it is stored, as it was when the user began to edit, and as the user has edited it. */
type Versions<T> = [stored: T, start: T, edited: T]

/** An exercise, a superset or another item of a workout. */
interface Part {
  readonly id: string
  readonly type?: unknown
  readonly status?: unknown
  readonly name_provisional?: unknown
  /** For exercises in a superset: the id of the superset. For other exercises: the number of sets. */
  readonly stands?: { readonly superset?: string; readonly sets?: unknown }
}
type Parts = readonly Part[]

/** Whether the place of an exercise (its field `stands`) is in a superset. */
export const isInSuperset = (place: unknown) => isRecord(place) && !!place.superset

const isItem = (item: unknown) => isRecord(item) && !!item.type && !!(item.exerciseId ?? item.blockId)
export const areItems = (versions: readonly unknown[]): versions is Versions<Items | undefined> => {
  const lists = versions.map((items = []) => items)
  return lists.every(Array.isArray) && lists.some(items => items.length) && lists.flat().every(isItem)
}

const FIELDS = 'name_provisional url_provisional images_provisional thumbnailUrl target rest notes'.split(' ')
const inSuperset = (field: string) => `superset${field[0]!.toUpperCase()}${field.slice(1)}`
const AS_MEMBER = new Map(FIELDS.map(field => [field, inSuperset(field)]))
const AS_SINGLE = new Map(FIELDS.map(field => [inSuperset(field), field]))
const rename = (part: object, names: ReadonlyMap<string, string>) =>
  Object.fromEntries(Object.entries(part).map(([field, value]) => [names.get(field) ?? field, value]))

type Loose = { [field: string]: unknown; supersetExercises?: readonly SupersetMember[] }

const partsOf = (items: Items): Parts =>
  items.flatMap((item): Parts => {
    const id = idOfItem(item)
    const { exerciseId: _, blockId: _block, sets, supersetExercises = [], ...content } = item as Loose
    const members = supersetExercises.map(({ supersetExerciseId, ...member }) => ({
      type: 'simple',
      status: content.status,
      ...rename(member, AS_SINGLE),
      id: `${id}/${supersetExerciseId}`,
      stands: { superset: id },
    }))
    return [{ ...content, id, ...(item.type === 'simple' && { stands: { sets } }) }, ...members]
  })

/**
 * Returns the parts of a workout, with titles for questions about conflicts. The title of a superset consists of the
 * names of its exercises.
 */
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

/**
 * Returns a key that is equal for parts with the same exercises. It identifies exercises that were moved, and supersets
 * that two users have made of the same exercises.
 */
const contentKeyOf = (part: Part, parts: Parts) => {
  const exercises = part.stands ? [part] : parts.filter(each => supersetOf(each) === part.id)
  const ids = exercises.map(({ id }) => exerciseOf(itemIdOf(id)))
  return ids.length ? [part.type, ...ids.sort()].join(' ') : part.id
}

/**
 * Gives each part the same id in all versions. The id of an exercise changes when a user moves it into or out of a
 * superset.
 */
const withSameIds = (versions: readonly Parts[]) => {
  const known = new Map<string, string>()
  return versions.map(parts => {
    const presentIds = new Set(parts.map(({ id }) => id))
    const missing = groupBy(
      [...known].filter(([id]) => !presentIds.has(id)),
      ([, contentKey]) => contentKey,
    )
    const moved = new Map(missing.map(alike => [alike[0][1], alike.map(([id]) => id)]))
    const ids = new Map(
      parts.map(part => {
        const contentKey = contentKeyOf(part, parts)
        const id = (!known.has(part.id) && moved.get(contentKey)?.shift()) || part.id
        return [part.id, { id, contentKey }]
      }),
    )
    for (const { id, contentKey } of ids.values()) if (!known.has(id)) known.set(id, contentKey)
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
 * If one user has deleted a superset, but the merged `parts` still contain the superset, puts the exercises back into
 * the superset.
 */
const keepSupersets = (parts: Parts, [stored, start, edited]: Versions<Parts>): Parts => {
  const isIn = (version: Parts, { id }: Part) => version.some(part => part.id === id)
  const keptSupersets = parts.filter(
    part => part.type === 'superset' && isIn(start, part) && isIn(stored, part) !== isIn(edited, part),
  )
  return keptSupersets.reduce((all, superset) => {
    const source = isIn(stored, superset) ? stored : edited
    const members = source.filter(part => supersetOf(part) === superset.id)
    const isChanged = (part: Part) => !start.some(before => isSame(before, part))
    const restored = members.flatMap(member => {
      const part = all.find(({ id }) => id === member.id) ?? (isChanged(member) ? undefined : member)
      return part ? { ...part, stands: member.stands } : []
    })
    const others = all.filter(part => !isIn(members, part))
    return others.flatMap(part => (part.id === superset.id ? [part, ...restored] : part))
  }, parts)
}

/**
 * If a superset has only one exercise left, takes this exercise out of the superset. Does not change exercises that are
 * in a superset in all `versions`.
 */
const releaseSingle = (parts: Parts, versions: Parts): Parts => {
  const members = parts.filter(supersetOf)
  const single = groupBy(members, supersetOf).flatMap(([part, ...others]) => (others.length ? [] : part))
  return parts.map(part => {
    const isOwn = ({ id, stands }: Part) => id === part.id && !!stands && !stands.superset
    const former = single.includes(part) ? versions.find(isOwn) : undefined
    return former ? { ...part, stands: former.stands } : part
  })
}

/**
 * Merges two edits of the items of a workout. The function `merge` gets the items of each version as a flat list of
 * parts, and returns the merged list.
 */
export const mergeItems = (
  [now = [], before = [], after = []]: Versions<Items | undefined>,
  merge: (versions: Versions<Parts>) => Parts,
) => {
  const versions = withSameIds([before, now, after].map(partsOf))
  const [start, stored, edited] = versions
  const aligned: Versions<Parts> = [stored!, start!, edited!]
  const merged = releaseSingle(keepSupersets(merge(aligned), aligned), [stored!, edited!, start!].flat())
  // Includes deleted supersets. If one user deletes a superset and another user moves an exercise into it, the superset
  // stays.
  const partsById = new Map([...versions.flat(), ...merged].map(part => [part.id, part]))
  const withoutSupersets = merged.filter(({ type }) => type !== 'superset')
  const items = groupBy(withoutSupersets, part => supersetOf(part) || part.id).map((parts): object => {
    const members = parts.filter(supersetOf)
    const [{ id, stands, ...content }] = parts
    if (members.length) {
      const { id: exerciseId, stands: _, ...superset } = partsById.get(supersetOf(members[0]!))!
      return { ...superset, exerciseId, supersetExercises: members.map(memberOf) }
    }
    if (stands) return { ...content, exerciseId: itemIdOf(id), sets: stands.sets }
    return { ...content, [content.type === 'block' ? 'blockId' : 'exerciseId']: id }
  })
  return withOwnIds(items as WorkoutItem[])
}
