import { wordOf } from '@/core/helpers/wordOf'

export const genderStringHelper = wordOf({
  male: 'clients.clientside.information.MALE',
  man: 'clients.clientside.information.MALE',
  female: 'clients.clientside.information.FEMALE',
  woman: 'clients.clientside.information.FEMALE',
})
export const modeStringHelper = wordOf({
  presential: 'dashboard.nexttasks.PRESENTIAL',
  hybrid: 'dashboard.nexttasks.MIX',
  remote: 'dashboard.nexttasks.ONLINE',
})
