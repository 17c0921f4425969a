/**
 * Lists all fields in which stored documents refer to uploaded files, and who may open these files: normally everybody
 * who may read the document. `server/http/fileAccess.ts` checks access with this list, and deletes files to which no
 * document refers. If a field is missing here, its files are deleted.
 */
import type { Selector } from '@/both/selector/types'
import { isProfessionalSide, professionalSide, visibleClients } from '../rights/rights'
import { shownEvents } from '../rights/shownPlan'
import type { Caller } from '../rights/caller'
import type { FileReference } from '../http/fileAccess'
import { NOTES_IN_PROGRAMS, PHOTOS_OF_LANDING_PAGE } from '../store/indexes'
import type { TableName } from '../store/serverTables'
import { db, type DocumentIn } from '../store/store'
import * as chat from './chat/chat'
import * as documents from './documents/documents'
import { groupFor } from './groups/members'
import { isSharedWith } from './groups/posts'
import { inApprovalQueue } from './library'

const fileReference = <Name extends TableName>(
  table: Name,
  paths: readonly string[],
  mayOpen: (caller: Caller, document: DocumentIn<Name>) => boolean,
  {
    inForce = {},
    holdsFile = () => true,
    isCopied = false,
    givenBy = () => undefined,
  }: {
    inForce?: Selector
    holdsFile?: (document: DocumentIn<Name>) => boolean
    isCopied?: boolean
    givenBy?: (document: DocumentIn<Name>) => string | undefined
  } = {},
): FileReference => ({ table, paths, mayOpen, inForce, holdsFile, isCopied, givenBy })

const anyone = () => true
const nobody = () => false
const isSeen = (caller: Caller, clientId: string) =>
  !!caller.teamId && db.Clients.count({ $and: [visibleClients(caller), { _id: clientId }] }) > 0
const isEventSeen = (caller: Caller, { _id, clientId }: DocumentIn<'CalEvents'>) =>
  isSeen(caller, clientId) && db.CalEvents.count({ $and: [shownEvents(caller), { _id }] }) > 0
const isOfTeam = (caller: Caller) => isProfessionalSide(caller) && !!caller.teamId

export const fileReferences: readonly FileReference[] = [
  fileReference('Messages', ['content'], chat.mayRead, {
    inForce: { removed: { $ne: true } },
    holdsFile: ({ type }) => type === 'photo' || type === 'audio',
    givenBy: ({ from }) => from._id,
  }),
  fileReference('CalEventsCommunity', ['content'], (caller, { groupId }) => !!groupFor(caller, groupId), {
    holdsFile: ({ type }) => type === 'image' || type === 'audio',
  }),
  fileReference(
    'Clients',
    ['front', 'side', 'back'].map(view => `evolution.photos.${view}`),
    (caller, { _id }) => isSeen(caller, _id),
  ),
  fileReference('CalEvents', ['photo.front', 'photo.side', 'photo.back'], isEventSeen),
  fileReference('CalEvents', ['content.id'], isEventSeen, {
    isCopied: true,
    // The trainer provides the file of a planned message (`programMsg`), even if a client's purchase has put the
    // message on the calendar.
    givenBy: ({ type, professionalId }) => (type === 'programMsg' ? professionalId : undefined),
  }),
  fileReference(
    'CalEvents',
    ['workout.images'],
    (caller, event) => isSeen(caller, event.clientId) || isSharedWith(caller, event),
  ),
  // All trainers of the team may open the voice notes of a program. Programs that were removed from the library are
  // included, because groups may still use them.
  fileReference(
    'Programs',
    [NOTES_IN_PROGRAMS],
    (caller, { team, public: isShared }) => isOfTeam(caller) && (isShared || team === caller.teamId),
    { isCopied: true },
  ),
  fileReference(
    'ItemsToValidate',
    [NOTES_IN_PROGRAMS, 'docId'],
    (caller, { _id }) =>
      isOfTeam(caller) && db.ItemsToValidate.count({ $and: [inApprovalQueue(caller), { _id }] }) > 0,
    { isCopied: true },
  ),
  fileReference(
    'SentBack',
    [NOTES_IN_PROGRAMS, 'docId'],
    (caller, { owner }) => isOfTeam(caller) && professionalSide(caller)._id === owner,
    { isCopied: true },
  ),
  fileReference('FilesForClients', ['docId'], documents.mayRead, {
    inForce: { removed: { $ne: true } },
    isCopied: true,
  }),
  // Keeps the file of a message to many clients until every client has received the message.
  fileReference('DueWork', ['payload.shared.content'], nobody),

  // Everybody who knows the address of a picture in the following fields may open the picture. `nobody` protects
  // private files: a user who writes the id of a private file into one of these fields must not get access to the file.
  fileReference('Exercises', ['images'], nobody, { isCopied: true }),
  fileReference('Recipes', ['images'], nobody, { isCopied: true }),
  fileReference('ItemsToValidate', ['images'], nobody, { isCopied: true }),
  fileReference('SentBack', ['images'], nobody, { isCopied: true }),
  fileReference('LiveSessions', ['image'], nobody, { isCopied: true }),
  fileReference('Appointments', ['image'], nobody, { isCopied: true }),

  fileReference('Clients', ['imgId'], anyone),
  fileReference('CommunityGroups', ['imgId'], anyone),
  fileReference('Guests', ['pictureId'], anyone),
  fileReference(
    'Professionals',
    ['personalData.images.profileId', 'personalData.images.logoId', ...PHOTOS_OF_LANDING_PAGE],
    anyone,
  ),
]
