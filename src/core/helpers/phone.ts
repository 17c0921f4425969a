/** Fields for phone numbers of any country, which use the package `intl-tel-input`. */
import type { Country, Iso2, Iti, SomeOptions } from 'intl-tel-input'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'

/** The answer of the service that finds the country of this device's IP address. */
export const ipinfo = sessionKey<{ country?: string }>('ipinfo')

const PREFERRED = ['es', 'us', 'gb', 'it', 'fr', 'de', 'pt'] as const

/** Returns the time zones of a country, or an empty list if the browser does not know them. */
const zonesOf = (region: string) => {
  const country = new Intl.Locale('und', { region }) as {
    timeZones?: string[]
    getTimeZones?: () => string[]
  }
  return country.getTimeZones?.() ?? country.timeZones ?? []
}

/**
 * The country of the device's time zone, or else of the browser's language. The language alone is often wrong, because
 * many browsers are set to American English everywhere.
 */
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

/** Turns a text field into a phone field, with a list of countries. */
export const getIntl = async (inputPhone: HTMLInputElement, options: SomeOptions = {}) => {
  requireObject(inputPhone)
  const [{ default: attach }] = await Promise.all([
    import('intl-tel-input/intlTelInputWithUtils'),
    import('intl-tel-input/styles'),
  ])
  return attach(inputPhone, {
    initialCountryLookup: () => findCountry(attach.getAllCountries()),
    separateDialCode: true,
    // Strict mode would shorten a number that is too long. The result can be another person's number.
    strictMode: false,
    countryOrder: [...PREFERRED],
    ...options,
  })
}

/** Whether the number is valid in its country. Adds the country code to the field if it is missing. */
export const checkValidPhone = (inputPhone: Iti) => {
  requireObject(inputPhone)
  const dialCode = `+${inputPhone.getSelectedCountry()?.dialCode ?? ''}`
  const typed = inputPhone.getNumber()
  if (!typed) return false
  if (!typed.includes(dialCode)) inputPhone.setNumber(dialCode + typed)
  const digits = inputPhone.getNumber().replace(/\s/g, '').replace('+', '')
  return !!inputPhone.isValidNumber() && /^\d+$/.test(digits)
}

/** Returns the number in the format in which it is stored, with a separate country code. */
export const phoneParts = (inputPhone: Iti) => {
  const { dialCode = '', iso2 = '' } = inputPhone.getSelectedCountry() ?? {}
  const phone = inputPhone.getNumber().replace(`+${dialCode}`, '').replace(/\s/g, '')
  return { phone, dialCode: `+${dialCode}`, countryCode: iso2 }
}
