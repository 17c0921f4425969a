import { z } from 'zod'
import { MAX_NAME_LENGTH, TYPE_COLORS } from '../sessionTypeRules'
import { added, done, idOf, mentioned, method, publication, text, type Shape } from './define'
import { envelope, localText } from './library'

const colorNumber = z.int().min(1).max(TYPE_COLORS.length)

export const sessionTypeShape = z.looseObject({
  _id: idOf('SessionTypes'),
  name: localText,
  /** "type-custom_1" to "type-custom_9". */
  color: z.string(),
  /** On the page of session types: a session to come, an offer or a voucher has this type. */
  inUse: z.boolean().optional(),
  ...envelope,
})
export type SessionType = Shape<typeof sessionTypeShape>

/** What sessions, offers and vouchers hold of their type. Its colour is looked up by the id. */
export const sessionTypeCopy = z.object({ _id: mentioned, name: localText, color: text(40).optional() })
export type SessionTypeCopy = Shape<typeof sessionTypeCopy>

const named = z.object({ _id: idOf('SessionTypes') })

export const methods = {
  /** The name is the same in every language. */
  addSessionType: method(
    'owner',
    [
      z.object({
        name: z.record(text(10), text(MAX_NAME_LENGTH)),
        color: z.templateLiteral(['type-custom_', colorNumber]),
      }),
    ],
    sessionTypeShape,
  ),
  updateSessionTypeColor: method(
    'owner',
    [z.object({ _sessionTypeId: idOf('SessionTypes'), _colorId: colorNumber }), added(text(100))],
    done,
  ),
  deleteSessionType: method('owner', [idOf('SessionTypes')], done),
  /** Gives the sessions to come of one type another one, and the offers and vouchers with them. */
  updateFutureSessionTypes: method(
    'owner',
    [z.object({ _oldSessionType: named, _newSessionType: named })],
    done,
  ),
}

export const publications = {
  /** Those that the caller's business offers. */
  getAllSessionTypes: publication('signedIn', [], ['SessionTypes']),
  /** A page of them, the newest first; how many the search finds, and how many there are. */
  getAllSessionTypesProfessional: publication(
    'owner',
    [
      z.object({
        _str: text(100).optional(),
        _toSkip: z.int().min(0),
        _limit: z.int().min(1).max(100),
      }),
    ],
    ['SessionTypes'],
    ['sessionTypesAllCount', 'sessionTypesTotal'],
  ),
}
