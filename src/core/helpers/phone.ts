import type { Country, Iso2, Iti, SomeOptions } from 'intl-tel-input'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'

/** What the look-up of this device's address has told. */
export const ipinfo = sessionKey<{ country?: string }>('ipinfo')

const PREFERRED = ['es', 'us', 'gb', 'it', 'fr', 'de', 'pt'] as const

/** Older browsers name them otherwise, or not at all. */
const zonesOf = (region: string) => {
  const country = new Intl.Locale('und', { region }) as {
    timeZones?: string[]
    getTimeZones?: () => string[]
  }
  return country.getTimeZones?.() ?? country.timeZones ?? []
}

/** The one whose clock this device has, else that of its language: many browsers speak American everywhere. */
export const likelyCountry = (countries: readonly Pick<Country, 'iso2'>[]) => {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  const { region } = new Intl.Locale(navigator.language).maximize()
  return (
    countries.find(({ iso2 }) => zonesOf(iso2).includes(timeZone)) ??
    countries.find(({ iso2 }) => iso2 === region?.toLowerCase())
  )
}

const findCountry = async (countries: readonly Country[]): Promise<Iso2> => {
  if (!settings.ipinfoToken) return likelyCountry(countries)?.iso2 ?? 'es'
  try {
    const response = await fetch(`https://ipinfo.io/json?token=${encodeURIComponent(settings.ipinfoToken)}`)
    ipinfo.set(await response.json())
  } catch {
    ipinfo.clear()
  }
  return (ipinfo.value?.country?.toLowerCase() || 'us') as Iso2
}

const requireObject = (value: unknown) => {
  if (typeof value !== 'object' || value === null) throw new Error('inputPhone must be an object')
}

/** Turns an input into one for phone numbers of any country. */
export const getIntl = async (inputPhone: HTMLInputElement, options: SomeOptions = {}) => {
  requireObject(inputPhone)
  const [{ default: attach }] = await Promise.all([
    import('intl-tel-input/intlTelInputWithUtils'),
    import('intl-tel-input/styles'),
  ])
  return attach(inputPhone, {
    initialCountryLookup: () => findCountry(attach.getAllCountries()),
    separateDialCode: true,
    // It would cut a number that is too long, to one that is somebody else's.
    strictMode: false,
    countryOrder: [...PREFERRED],
    ...options,
  })
}

/** Whether the number is one of its country; completes one that was typed without the country's code. */
export const checkValidPhone = (inputPhone: Iti) => {
  requireObject(inputPhone)
  const dialCode = `+${inputPhone.getSelectedCountry()?.dialCode ?? ''}`
  const typed = inputPhone.getNumber()
  if (!typed) return false
  if (!typed.includes(dialCode)) inputPhone.setNumber(dialCode + typed)
  const digits = inputPhone.getNumber().replace(/\s/g, '').replace('+', '')
  return !!inputPhone.isValidNumber() && /^\d+$/.test(digits)
}

/** The number as it is stored: its country's code stands beside it. */
export const phoneParts = (inputPhone: Iti) => {
  const { dialCode = '', iso2 = '' } = inputPhone.getSelectedCountry() ?? {}
  const phone = inputPhone.getNumber().replace(`+${dialCode}`, '').replace(/\s/g, '')
  return { phone, dialCode: `+${dialCode}`, countryCode: iso2 }
}
