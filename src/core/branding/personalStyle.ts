/**
 * Shows the page in the colors of the business (`tenant.ts`), with the icon and the name of the business in the browser
 * tab. `main.ts` calls `personalStyle` once.
 */
import { computed, watch, watchEffect } from 'vue'
import { sessionKey } from '@/core/session'
import { brandVariables } from '@/both/brandColors'
import { currentLanguage, t } from '@/i18n'
import { pageHeading, windowTitle } from './pageHeading'
import { subdomain, tenant } from './tenant'

/** The brand colors that the page shows. The theme editor sets them, so that a saved theme is visible immediately. */
export const colorBackground = sessionKey<string>('colorBackground')
export const colorText = sessionKey<string>('colorText')

const headerStyleOf = (color: string, isGradient: unknown) =>
  isGradient ? `linear-gradient(to bottom, rgba(255,255,255,1) 0%, ${color} 100%)` : color

export const personalColor = () => {
  const own = tenant.value?.personalData
  const background = (colorText.value && colorBackground.value) || own?.colorBackground
  if (!background) return undefined
  return {
    colorBackground: background,
    colorText: (colorBackground.value && colorText.value) || own?.colorText,
    colorBackgroundWithout: background.slice(1),
    headerStyle: headerStyleOf(background, own?.headerDegraded),
  }
}

const storedColors = computed(() => {
  const { colorBackground: background, colorText: text } = tenant.value?.personalData ?? {}
  return { background, text }
})

/** Returns the CSS variables for the colors of a brand. Previews of a theme use them as well. */
export const brandStyle = (background?: string, text?: string, isGradient?: boolean) => {
  const variables = brandVariables(background, text)
  const { '--brand': brand } = variables
  // Uses the parsed color, because the stored `background` can be any text.
  if (brand) variables['--header-style'] = headerStyleOf(brand, isGradient)
  return variables
}

const applyColors = () => {
  const { colorBackground: background, colorText: text } = personalColor() ?? {}
  const variables = brandStyle(background, text, tenant.value?.personalData?.headerDegraded)
  const { style } = document.documentElement
  for (const [name, value] of Object.entries(variables)) style.setProperty(name, value)
  return () => Object.keys(variables).forEach(name => style.removeProperty(name))
}

const followFavicon = () => {
  if (!subdomain.value) return
  // Prefers `tenant`, because `subdomain` may belong to another business, whose public page was open before.
  const shown = tenant.value?.personalData?.subdomain ?? subdomain.value
  let icon = document.querySelector<HTMLLinkElement>('link[rel~="icon"]')
  if (!icon) icon = document.head.appendChild(Object.assign(document.createElement('link'), { rel: 'icon' }))
  icon.href = new URL(`/favicon_${encodeURIComponent(shown)}.png`, location.origin).href
}

const followTitle = () => {
  // Until the texts are loaded, the page keeps the title of `index.html`.
  if (!currentLanguage.value) return
  if (windowTitle.value) return void (document.title = windowTitle.value)
  const business = tenant.value?.personalData?.business
  const title = business ? `${business} - ${t('frame.PLATFORM')}` : t('frame.FORTRAINERS')
  document.title = pageHeading.value ? `${pageHeading.value} - ${title}` : title
}

/** Applies the brand's colors, icon and title, and follows their changes for as long as the application runs. */
export const personalStyle = () => {
  watch(
    () => [storedColors.value.background, storedColors.value.text] as const,
    ([background, text]) => {
      colorBackground.set(background)
      colorText.set(text)
    },
    { immediate: true },
  )
  watchEffect(onCleanup => onCleanup(applyColors()))
  watchEffect(followFavicon)
  watchEffect(followTitle)
}
