import { mergeExports } from '@/both/mergeExports'
import type { MethodTable } from '../connection/methods'
import type { PublicationTable } from '../connection/publications'
import * as all from './all'

// These files have no methods or publications. They register due work, and how library items are given to clients.
import './agenda/startNotices'
import './documents/giving'
import './forms/giving'
import './nutrition/giving'
import './programs/giving'
import './programs/startNextProgram'
import './settings/clientNotices'
import './workouts/giving'

// The next lines do not compile if the contract declares a method or publication that no area provides.
export const methods: MethodTable = mergeExports(all, 'methods')
export const publications: PublicationTable = mergeExports(all, 'publications')
