import { together } from '@/both/together'
import type { MethodTable } from '../connection/methods'
import type { PublicationTable } from '../connection/publications'
import * as all from './all'

// No calls: they say what is done when something falls due, or is given to clients.
import './agenda/sessionChanges'
import './agenda/startNotices'
import './documents/giving'
import './forms/giving'
import './nutrition/giving'
import './programs/giving'
import './programs/whatFollows'
import './settings/clientNotices'
import './workouts/giving'

// One that the contract names and no area holds does not compile.
export const methods: MethodTable = together(all, 'methods')
export const publications: PublicationTable = together(all, 'publications')
