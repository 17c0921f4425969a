import { describe, expect, it, vi } from 'vitest'
import { isSame, mergeEdit, type Conflict } from './edits'
import { frozenCopy } from './frozen'
import type { WorkoutItem } from './contract/workouts'
import { addWeek, tasksByDay, type ProgramWeek } from './programWeeks'
import { createRandom } from './testing'
import { idOfItem } from './workoutItems'

const failOnConflict = ({ path }: Conflict) => {
  throw new Error(`Unexpected conflict at ${path.join('.')}`)
}
const squat = { exerciseId: 'squat', sets: 3 }
const press = { exerciseId: 'press', sets: 3 }
const oats = { _id: 'oats', name: 'Avena' }
const nuts = { _id: 'nuts', name: 'Nueces' }
const option = (id: string, ...foodInTheMeal: object[]) => ({ id, foodInTheMeal })
/** A meal whose options have no ids, as in old plans. */
const aMeal = (selectedOption: number, ...options: object[][]) => ({
  meals: [{ mealId: 1, selectedOption, option: options.map(foodInTheMeal => ({ foodInTheMeal })) }],
})
const lunge = { exerciseId: 'lunge', sets: 2 }
const simple = (exerciseId: string, target = '10', sets = 3) => ({
  type: 'simple',
  exerciseId,
  target,
  sets,
})
const superset = (exerciseId: string, members: Record<string, string>) => ({
  type: 'superset',
  exerciseId,
  rounds: 3,
  supersetExercises: Object.entries(members).map(([supersetExerciseId, supersetTarget]) => ({
    supersetExerciseId,
    supersetTarget,
  })),
})
const [threeExercises, withSuperset] = [
  ['squat', 'press', 'lunge'].map(id => simple(id)),
  [superset('one', { squat_1: '10', press_0: '10' }), simple('lunge')],
]

describe('merges an edit with changes that others have made in the meantime', () => {
  it.each<[what: string, stored: object, start: object, edited: object, merged: object]>([
    ['changes of different fields', { a: 1, b: 9 }, { a: 1, b: 2 }, { a: 5, b: 2 }, { a: 5, b: 9 }],
    [
      'changes of nested fields',
      { data: { a: 1, b: 9 } },
      { data: { a: 1 } },
      { data: { a: 5 } },
      { data: { a: 5, b: 9 } },
    ],
    ['a deleted field', { a: 1, b: 9 }, { a: 1, b: 2 }, { b: 2 }, { b: 9 }],
    ['a new field', { a: 9 }, { a: 1 }, { a: 1, b: 2 }, { a: 9, b: 2 }],
    ['the same change by both', { a: 5 }, { a: 1 }, { a: 5 }, { a: 5 }],
    [
      'added tags',
      { tags: ['x', 'theirs'] },
      { tags: ['x', 'y'] },
      { tags: ['x', 'y', 'mine'] },
      { tags: ['x', 'theirs', 'mine'] },
    ],
    ['texts named "option"', { option: ['x', 'y'] }, { option: ['x'] }, { option: [] }, { option: ['y'] }],
    [
      'list entries with ids',
      { exercises: [press, { ...squat, sets: 5 }, lunge] },
      { exercises: [squat, press] },
      { exercises: [squat, { ...press, notes: 'slowly' }] },
      { exercises: [{ ...press, notes: 'slowly' }, { ...squat, sets: 5 }, lunge] },
    ],
    [
      'questions of a form',
      { questions: ['Age?', 'Smoker?', 'Pain?'].map(question => ({ question })) },
      { questions: ['Age?', 'Smoker?'].map(question => ({ question })) },
      { questions: ['Smoker?', 'Sleep?'].map(question => ({ question })) },
      { questions: ['Smoker?', 'Pain?', 'Sleep?'].map(question => ({ question })) },
    ],
    [
      'the order of list entries',
      { exercises: [squat, press, { ...lunge, sets: 4 }] },
      { exercises: [squat, press, lunge] },
      { exercises: [lunge, squat] },
      { exercises: [{ ...lunge, sets: 4 }, squat] },
    ],
    [
      'supersets that the users have made of different exercises',
      { exercises: [...withSuperset, simple('plank')] },
      { exercises: [...threeExercises, simple('plank')] },
      { exercises: [simple('squat'), simple('press'), superset('other', { lunge_1: '10', plank_0: '10' })] },
      {
        exercises: [
          superset('one', { squat: '10', press: '10' }),
          superset('other', { lunge: '10', plank: '10' }),
        ],
      },
    ],
    [
      'a changed target of an exercise that the other user has moved into a superset',
      { exercises: withSuperset },
      { exercises: threeExercises },
      { exercises: [simple('squat', '12'), ...threeExercises.slice(1)] },
      { exercises: [superset('one', { squat: '12', press: '10' }), simple('lunge')] },
    ],
    [
      'an exercise moved into a superset, whose target the other user has changed',
      { exercises: [simple('squat', '12'), ...threeExercises.slice(1)] },
      { exercises: threeExercises },
      { exercises: withSuperset },
      { exercises: [superset('one', { squat: '12', press: '10' }), simple('lunge')] },
    ],
    [
      'two supersets of the same exercises',
      { exercises: withSuperset },
      { exercises: threeExercises },
      { exercises: [superset('other', { squat_1: '10', press_0: '12' }), simple('lunge')] },
      { exercises: [superset('one', { squat: '10', press: '12' }), simple('lunge')] },
    ],
    [
      'an exercise taken out of a superset in which the other user has changed its target',
      { exercises: [superset('one', { squat_1: '12', press_0: '10' }), simple('lunge')] },
      { exercises: withSuperset },
      { exercises: threeExercises },
      { exercises: [simple('squat_1', '12'), simple('press_0'), simple('lunge')] },
    ],
    [
      'foods of a meal whose options have no ids',
      aMeal(0, [oats, nuts], [nuts]),
      aMeal(0, [oats, nuts], [oats]),
      aMeal(0, [oats], [oats]),
      { meals: [{ mealId: 1, selectedOption: 0, option: [option('0', oats), option('1', nuts)] }] },
    ],
    [
      'a changed option that has another position now, and the selected option',
      { meals: [{ mealId: 1, selectedOption: 1, option: [option('a', oats), option('b', nuts)] }] },
      { meals: [{ mealId: 1, selectedOption: 1, option: [option('a', oats), option('b', nuts, oats)] }] },
      { meals: [{ mealId: 1, selectedOption: 0, option: [option('b', nuts, oats), option('c')] }] },
      { meals: [{ mealId: 1, selectedOption: 0, option: [option('b', nuts), option('c')] }] },
    ],
    [
      'an option that one user has selected, and the other has deleted',
      { meals: [{ mealId: 1, selectedOption: 1, option: [option('a'), option('b')] }] },
      { meals: [{ mealId: 1, selectedOption: 0, option: [option('a'), option('b')] }] },
      { meals: [{ mealId: 1, selectedOption: 0, option: [option('a')] }] },
      { meals: [{ mealId: 1, selectedOption: 0, option: [option('a')] }] },
    ],
    [
      'a list without ids that only one user has changed',
      { days: [1, 2] },
      { days: [1, 2] },
      { days: [3] },
      { days: [3] },
    ],
  ])('%s', (_what, stored, start, edited, merged) => {
    expect(mergeEdit(stored, start, edited, failOnConflict)).toEqual(merged)
  })

  it('keeps the tasks of a program on their days when weeks are added or deleted in the meantime', () => {
    const task = (id: string, more = {}) => ({ id, type: 'cardio', title: id, ...more })
    const next = task('next', { type: 'nextProgramStart' })
    const program = (...weeks: object[][]) => ({
      weeks: weeks.reduce((all: ProgramWeek<object>[], day) => addWeek(all, [[], day]), []),
    })
    const start = program([task('a')], [task('b')], [task('c'), next])
    const theirs = program([task('b')], [task('c'), task('d')], [next])
    const mine = program(
      [task('a')],
      [task('b', { title: 'longer' })],
      [task('c'), task('e')],
      [task('f'), next],
    )
    expect(mergeEdit(theirs, start, mine, failOnConflict)).toEqual(
      program([task('b', { title: 'longer' })], [task('c'), task('d'), task('e')], [], [task('f'), next]),
    )
    const moved = program([task('b')], [task('c'), task('a')])
    const longer = program([task('a'), task('b')], [task('c'), task('d')])
    expect(mergeEdit(longer, program([task('a'), task('b')], [task('c')]), moved, failOnConflict)).toEqual(
      program([task('b')], [task('c'), task('d'), task('a')]),
    )
    const postponed = program([], [task('a')])
    expect(
      mergeEdit(program([task('a'), task('b')], []), program([task('a')], []), postponed, failOnConflict),
    ).toEqual(program([], [task('a'), task('b')]))
    const resolveConflict = vi.fn(({ mine }: Conflict) => mine)
    mergeEdit(program([task('a', { title: 'shorter' })]), program([task('a')]), program([]), resolveConflict)
    expect(resolveConflict).toHaveBeenCalledTimes(1)
  })

  it('keeps the weeks that both users have added at the end of a program', () => {
    const program = (...ids: string[]) => ({
      weeks: ids.reduce((all: ProgramWeek<object>[], id) => addWeek(all, [[{ id, type: 'cardio' }]]), []),
    })
    expect(mergeEdit(program('a', 'theirs'), program('a'), program('a', 'mine'), failOnConflict)).toEqual(
      program('a', 'theirs', 'mine'),
    )
  })

  it('keeps one announcement of the next program, at the end, if both users have added a week', () => {
    const program = (ids: string[], announcement: object) => ({
      weeks: ids.reduce(
        (all: ProgramWeek<object>[], id, at) =>
          addWeek(all, [[{ id, type: 'cardio' }], at === ids.length - 1 ? [announcement] : []]),
        [],
      ),
    })
    const next = { type: 'nextProgramStart', title: 'Siguiente programa', cardioText: 'Correr' }
    // The editor writes the task again when it moves, with the present name of the next program.
    const movedAt = (second: number, title: string) => ({
      ...next,
      id: 'next',
      title,
      cardioText: 'Correr 10 km',
      updatedAt: new Date(second),
    })
    const [theirs, mine] = [movedAt(1, 'Siguiente programa'), movedAt(2, 'Next program')]
    expect(
      mergeEdit(
        program(['a', 'theirs'], theirs),
        program(['a'], next),
        program(['a', 'mine'], mine),
        failOnConflict,
      ),
    ).toEqual(program(['a', 'theirs', 'mine'], theirs))
  })

  it('keeps fields that were not sent to the user', () => {
    const stored = { name: 'Ana', data: { phone: '600', plan: 'x' }, cards: [{ id: 'one', code: 'secret' }] }
    const start = { name: 'Ana', data: { plan: 'x' }, cards: [{ id: 'one' }] }
    const edited = { name: 'Eva', data: { plan: 'y' }, cards: [{ id: 'one', label: 'Blue' }] }
    expect(mergeEdit(stored, start, edited, failOnConflict)).toEqual({
      name: 'Eva',
      data: { phone: '600', plan: 'y' },
      cards: [{ id: 'one', code: 'secret', label: 'Blue' }],
    })
  })
})

it.each<[start: string, stored: string, edited: string, joined: string]>([
  ['squat press row', '[A] squat press [B] row', 'squat press row plank', '[A] squat press [B] row plank'],
  ['squat press row', 'walk squat press row stretch', 'row squat press', 'walk row squat press stretch'],
  ['squat press row', 'row squat press', 'squat plank press row', 'row squat plank press'],
  ['squat press row', 'squat row', 'squat press:12 row', 'squat press:12 row'],
  ['squat press row', '[A] squat press [B] row', 'row squat press', '[A] row squat press [B]'],
  [
    '[A] [B] squat press row',
    '[A] squat press row [B]',
    '[A] press [B] squat row',
    '[A] press squat row [B]',
  ],
  [
    '[A] [B] squat press row',
    '[A] row [B] squat press',
    '[A] squat press [B] row',
    '[A] row squat press [B]',
  ],
  [
    '[A] squat press row plank',
    '[A] squat plank press row',
    '[A] press row squat plank',
    '[A] plank press row squat',
  ],
])('keeps exercises next to their neighbors: from "%s", stored as "%s", edited to "%s"', (...lists) => {
  const [start, stored, edited, joined] = lists.map(list => ({
    exercises: list.split(' ').map(each => simple(...(each.split(':') as [string, string?]))),
  }))
  expect(mergeEdit(stored!, start!, edited!, ({ mine }) => mine)).toEqual(joined)
})

it('keeps all changes if the users have edited different parts of a list', () => {
  const draw = createRandom(1)
  const editOnce = (ids: string, added: string) => {
    const [from, to] = [draw(ids.length), draw(ids.length)]
    const without = [...ids].toSpliced(from, 1)
    const edits = [without, without.toSpliced(to, 0, ids[from]!), [...ids].toSpliced(to, 0, added)]
    return edits[draw(edits.length)]!.join('')
  }
  const listOf = (...parts: string[]) => ({ list: [...parts.join('|')].map(id => ({ id })) })
  for (let times = 0; times < 500; times++) {
    const [above, below] = [[...'123'].reduce(editOnce, 'abcde'), [...'456'].reduce(editOnce, 'vwxyz')]
    const lists = [listOf(above, 'vwxyz'), listOf('abcde', 'vwxyz'), listOf('abcde', below)] as const
    expect(mergeEdit(...lists, failOnConflict)).toEqual(listOf(above, below))
  }
})

it.each<[what: string, stored: unknown, start: unknown, edited: unknown]>([
  ['a field', '611', '600', '622'],
  ['an empty field', '611', undefined, '622'],
  ['a field that one user has deleted', undefined, '600', '622'],
  ['a pair of a start and an end', ['09:00', '15:00'], ['09:00', '14:00'], ['10:00', '14:00']],
  ['list entries that get new ids at each save', [{ id: '2' }], [{ id: '1' }], [{ id: '3' }]],
  ['a list without ids', [{ t: 1 }, { t: 2 }], [{ t: 1 }], [{ t: 1 }, { t: 3 }]],
])('reports a conflict if both users have changed %s', (_what, theirs, start, mine) => {
  const resolveConflict = vi.fn<(conflict: Conflict) => unknown>().mockReturnValue('settled')
  expect(
    mergeEdit({ data: { x: theirs } }, { data: { x: start } }, { data: { x: mine } }, resolveConflict),
  ).toEqual({
    data: { x: 'settled' },
  })
  expect(resolveConflict.mock.calls).toEqual([[{ path: ['data', 'x'], theirs, mine }]])
})

it.each<[what: string, theirs: object[], mine: object[], keptTheirs: string, keptMine: string]>([
  [
    'moved it into different supersets',
    withSuperset,
    [simple('squat'), superset('other', { press_1: '10', lunge_0: '10' })],
    '(squat press) lunge',
    'squat (press lunge)',
  ],
  [
    'changed its sets, and moved it into a superset',
    [threeExercises[0]!, simple('press', '10', 5), threeExercises[2]!],
    withSuperset,
    'squat press lunge',
    '(squat press) lunge',
  ],
  [
    'moved it into a superset, and changed its sets',
    withSuperset,
    [threeExercises[0]!, simple('press', '10', 5), threeExercises[2]!],
    '(squat press) lunge',
    'squat press lunge',
  ],
])(
  'reports a single conflict about the place of an exercise, and keeps it in one place: the users have %s',
  (...args) => {
    const [, theirs, mine, ...expected] = args
    const shape = (items: readonly object[]) =>
      (items as readonly WorkoutItem[])
        .map(item => {
          if (item.type !== 'superset') return idOfItem(item)
          return `(${item.supersetExercises.map(each => each.supersetExerciseId).join(' ')})`
        })
        .join(' ')
    const shapes = (['theirs', 'mine'] as const).map(whose => {
      const resolveConflict = vi.fn((conflict: Conflict) => conflict[whose])
      const merged = mergeEdit(
        { exercises: theirs },
        { exercises: threeExercises },
        { exercises: mine },
        resolveConflict,
      )
      expect(resolveConflict).toHaveBeenCalledOnce()
      return shape(merged.exercises)
    })
    expect(shapes).toEqual(expected)
  },
)

it.each([
  ['dissolved', threeExercises],
  ['deleted', [simple('lunge')]],
])('follows the decision about a superset that one user has changed and the other has %s', (_, without) => {
  const changed = [{ ...withSuperset[0]!, rounds: 4 }, withSuperset[1]!]
  const mergeWith = (theirs: readonly object[], mine: readonly object[], whose: 'theirs' | 'mine') =>
    mergeEdit(
      { exercises: theirs },
      { exercises: withSuperset },
      { exercises: mine },
      conflict => conflict[whose],
    ).exercises
  expect(mergeWith(without, changed, 'mine')).toEqual(changed)
  expect(mergeWith(changed, without, 'theirs')).toEqual(changed)
  expect(mergeWith(without, changed, 'theirs')).toHaveLength(without.length)
  expect(mergeWith(changed, without, 'mine')).toHaveLength(without.length)
})

it('merges two edits of a workout in a program, even if it was moved, and only reports real conflicts', () => {
  const program = (day: number, exercises: readonly object[], name = 'Legs') => ({
    weeks: addWeek(
      [],
      Array.from({ length: 7 }, (_, at) => {
        const workout = { _id: `copied for ${exercises.length}`, name, exercises }
        return at === day ? [{ id: 'legs', type: 'workout', title: name, workout }] : []
      }),
    ),
  })
  const loaded = [threeExercises[0]!, threeExercises[1]!, simple('lunge', '12')]
  const merged = mergeEdit(
    program(3, withSuperset, 'Legs and arms'),
    program(1, threeExercises),
    program(1, loaded),
    failOnConflict,
  )
  const tasks = tasksByDay(merged.weeks)
  expect(tasks.flat()).toHaveLength(1)
  expect(tasks[3]).toMatchObject([
    {
      title: 'Legs and arms',
      workout: { exercises: [superset('one', { squat: '10', press: '10' }), simple('lunge', '12')] },
    },
  ])
  const resolveConflict = vi.fn(({ mine }: Conflict) => mine)
  mergeEdit(
    program(1, [simple('lunge', '8')]),
    program(1, [simple('lunge')]),
    program(1, [simple('lunge', '12')]),
    resolveConflict,
  )
  expect(resolveConflict.mock.calls).toEqual([
    [{ path: ['weeks', 'legs', 'workout', 'exercises', 'lunge', 'target'], theirs: '8', mine: '12' }],
  ])
})

it.each([
  [
    'week of a program',
    (...kept: string[]) => ({
      weeks: kept.reduce((all: ProgramWeek<object>[], id) => addWeek(all, [[{ id, type: 'cardio' }]]), []),
    }),
  ],
  [
    'option of a meal',
    (...kept: string[]) => ({
      meals: [{ mealId: 1, selectedOption: 0, option: kept.map(id => option(id)) }],
    }),
  ],
  ['question of a form', (...kept: string[]) => ({ questions: kept.map(question => ({ question })) })],
])('reports a conflict if each user has deleted the %s that the other has kept', (_what, made) => {
  const resolveConflict = vi.fn(({ mine }: Conflict) => mine)
  expect(mergeEdit(made('a'), made('a', 'b'), made('b'), resolveConflict)).toEqual(made('b'))
  expect(resolveConflict).toHaveBeenCalledOnce()
})

it('does not confuse tasks of an older program that have the same id', () => {
  const program = (...titles: string[]) => ({
    weeks: addWeek(
      [],
      titles.map(title => [{ id: 'copied', type: 'cardio', title }]),
    ),
  })
  expect(
    mergeEdit(program('a', 'b', 'd'), program('a', 'b', 'c'), program('e', 'b', 'c'), failOnConflict),
  ).toEqual(program('e', 'b', 'd'))
})

it('reports a conflict if options without ids were added or removed', () => {
  const resolveConflict = vi.fn(({ mine }: Conflict) => mine)
  mergeEdit(aMeal(0, [oats], [nuts]), aMeal(0, [oats], [nuts, oats]), aMeal(0, [nuts, oats]), resolveConflict)
  expect(resolveConflict).toHaveBeenCalledOnce()
})

it('distinguishes files by their content, and treats a missing field like an undefined one', () => {
  const photo = new File(['one'], 'photo.jpg')
  expect(isSame({ photo, name: undefined }, { photo })).toBe(true)
  expect(isSame({ photo }, { photo: new File(['two'], 'photo.jpg') })).toBe(false)
  const bytes = new Uint8Array([1, 2]).buffer
  expect(frozenCopy({ bytes }).bytes).toBe(bytes)
  expect(isSame({ bytes }, { bytes: new Uint8Array([1, 3]).buffer })).toBe(false)
})
