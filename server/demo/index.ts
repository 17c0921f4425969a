/**
 * Writes the sample data of a new data folder: a coaching business with its team, its clients and its library.
 *
 * Each area has its own file. `core.ts` defines the accounts and ids that the other files and the tests use. Tests rely
 * on names and ids in this data.
 */
import { randomId } from '@/both/ids'
import { setPassword, userByEmail } from '../areas/accounts/accounts'
import { hashPassword, type PasswordHash } from '../areas/accounts/passwords'
import { noteDaysStored } from '../time/storedDays'
import { db, transaction } from '../store/store'
import { writeAcademy } from './academy'
import { writeAccounts } from './accounts'
import { writeAgenda } from './agenda'
import { writeCalendars } from './calendars'
import { addChatFiles, writeChat } from './chat'
import { writeClientRecord } from './clientRecord'
import { writeClients } from './clients'
import { ACCOUNTS, writeCore } from './core'
import { writeHistory, writeRecentTasks, writeVisits } from './dashboard'
import { addGroupPhoto, writeGroups } from './groups'
import { addLanding } from './landing'
import { writePayments } from './payments'
import { addDocuments } from './documents'
import { addExercisePictures, writeExercises } from './exercises'
import { writeFoods } from './foods'
import { addPictures } from './pictures'
import { addProgressPhotos, writeProgress } from './progress'
import { writePlannedMeals } from './plannedMeals'
import { writeNutritionPlans } from './nutritionPlans'
import { writeNutritionPrograms } from './nutritionPrograms'
import { writePhotoTask, writePlannedTasks } from './plannedTasks'
import { writeOffers } from './offers'
import { writeProducts } from './products'
import { writePrograms } from './programs'
import { writeProspects } from './prospects'
import { writeReferrals } from './referrals'
import { addRecipePictures, writeRecipes } from './recipes'
import { writeSessionTypes } from './sessionTypes'
import { writeSubscriptions } from './subscriptions'
import { writeTags } from './tags'
import { writeVideos } from './videos'
import { writeVouchers } from './vouchers'
import { addWorkoutMedia, writeWorkouts } from './workouts'

// Each area writes its own sample data. The order matters: later functions use what earlier ones have written.
const areas: ((hash: PasswordHash) => void)[] = [
  writeCore,
  writeClients,
  writeProspects,
  writeAccounts,
  writeTags,
  writeClientRecord,
  writeChat,
  writeSessionTypes,
  writeProducts,
  writePayments,
  writeSubscriptions,
  writeCalendars,
  writeAgenda,
  writeOffers,
  writeVouchers,
  writeProgress,
  writeGroups,
  writeExercises,
  writeVideos,
  writeFoods,
  writeRecipes,
  writeWorkouts,
  writePrograms,
  writePlannedTasks,
  writeNutritionPlans,
  writeNutritionPrograms,
  writePlannedMeals,
  writeRecentTasks,
  writeVisits,
  writeHistory,
  writeAcademy,
  writeReferrals,
]

// These functions store files first. Each returns a function that writes the documents that refer to the files.
const areasWithFiles: (() => Promise<() => unknown>)[] = [
  addPictures,
  addExercisePictures,
  addRecipePictures,
  addDocuments,
  addChatFiles,
  addGroupPhoto,
  addProgressPhotos,
  addLanding,
]
/**
 * The id of an entry in `Secrets`, which exists until the documents with files are written. If the first start is
 * interrupted, the next start writes these documents.
 */
const UNFINISHED = 'demoWithoutFiles'

async function addFiles() {
  const writers = await Promise.all(areasWithFiles.map(add => add()))
  transaction(() => {
    for (const write of writers) write()
    writePhotoTask()
    addWorkoutMedia()
    db.Secrets.remove(UNFINISHED)
  })
}

/**
 * Fills an empty store with sample data, and returns the password of the sample accounts. `newPassword` sets or changes
 * this password.
 */
export async function prepareDemo(newPassword?: string) {
  const currentPassword = db.Secrets.findOne('demoPassword')?.value
  if (!currentPassword || (newPassword && newPassword !== currentPassword))
    await writeDemo(currentPassword, newPassword)
  if (db.Secrets.findOne(UNFINISHED)) await addFiles()
  return db.Secrets.findOne('demoPassword')!.value
}

async function writeDemo(currentPassword?: string, newPassword?: string) {
  const password = newPassword ?? randomId().slice(0, 10)
  const hash = await hashPassword(password)
  transaction(() => {
    if (currentPassword) changePassword(hash)
    else {
      for (const write of areas) write(hash)
      noteDaysStored()
      db.Secrets.insert({ _id: UNFINISHED, value: 'true' })
    }
    db.Secrets.remove('demoPassword')
    db.Secrets.insert({ _id: 'demoPassword', value: password })
  })
}

/**
 * Changes the password of the sample accounts. An account whose email was changed by its user is not found, and keeps
 * its password.
 */
function changePassword(hash: PasswordHash) {
  for (const email of Object.values(ACCOUNTS)) {
    const user = userByEmail(email)
    if (user) setPassword(user._id, hash)
  }
}
