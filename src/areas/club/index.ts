export { openClub, openClubEvent } from './openClub'
