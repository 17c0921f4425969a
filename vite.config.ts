import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import widthRanges from '@csstools/postcss-media-minmax'
import vue from '@vitejs/plugin-vue'
import type { AtRule, Plugin } from 'postcss'
import { defineConfig } from 'vitest/config'
import { filesOfScreens, loadAhead, textsAtDoor } from './scripts/pagePlugins.ts'

/** After a tap, phones go on showing what stands under `:hover`: it is for those who have a pointer. */
const hoverForPointers: Plugin = {
  postcssPlugin: 'hover-for-pointers',
  Once(root, { atRule }) {
    root.walkRules(/:hover/, rule => {
      if (rule.parent?.type === 'atrule' && /hover/.test((rule.parent as AtRule).params)) return
      const others = rule.selectors.filter(selector => !selector.includes(':hover'))
      if (others.length) rule.cloneBefore({ selectors: others })
      rule.selectors = rule.selectors.filter(selector => selector.includes(':hover'))
      const media = atRule({ name: 'media', params: '(hover: hover)' })
      rule.replaceWith(media)
      media.append(rule)
    })
  },
}

/** The folder within an area, such as "clients-list". */
const folderOf = (id: string) => /\/src\/areas\/(.+)\//.exec(id)?.[1]?.replaceAll('/', '-') ?? null

/** Fails where a file has been renamed: the page would be cut in another way, and nobody would know. */
const files = (...paths: readonly string[]) => {
  const gone = paths.find(path => !existsSync(new URL(`./src/${path}`, import.meta.url)))
  if (gone) throw new Error(`vite.config.ts names "src/${gone}", which is not there.`)
  return new RegExp(`/src/(${paths.join('|')})`)
}

/**
 * What travels as one file, because on a phone's line requests cost more than size. The first group that wants
 * a module gets it, with all that it imports; what only one screen needs comes with that screen.
 */
const groups = [
  { name: 'start', tags: ['$initial' as const] },
  // What most screens share comes without what only some of them need.
  { name: 'common', test: /\/src\//, minShareCount: 60 },
  { name: 'forms', test: /\/src\/kit\/(forms|inputs|layout)\//, minShareCount: 15 },
  {
    // With what the first pages of visitors and of all who are signed in have in common.
    name: 'signIn',
    test: files(
      ...['areas/accounts/index.ts', 'areas/accounts/loginClientsTralo.vue', 'areas/accounts/loginTralo.vue'],
      ...['frame/layoutPages.vue', 'frame/Topnavbarh.vue', 'frame/integrations.ts'],
      ...['kit/layout/FailedState.vue', 'kit/layout/LoadingState.vue'],
      ...['kit/forms/focusFirstError.ts', 'kit/media/videoSites.ts'],
      ...['core/signUpKeys.ts', 'core/helpers/money.ts', 'core/helpers/numbers.ts'],
      ...['both/accountRules.ts', 'both/bounds.ts', 'both/products.ts'],
      ...['both/storedNumber.ts', 'both/storedWords.ts', 'both/videoAddress.ts'],
    ),
  },
  { name: 'predictions', test: files('core/connection/predictions.ts') },
  { name: 'landing', test: files('areas/landing/landingTrainers.vue', 'frame/layoutLanding.vue') },
  {
    name: 'fields',
    test: files('kit/forms/plainFields.ts', 'kit/inputs/CheckBox.vue', 'core/phoneApp/stores.ts'),
  },
  {
    name: 'signUp',
    test: files('areas/sign-up/signupFormClients.vue', 'areas/sign-up/checkoutCompleted.vue'),
  },
  { name: 'home', test: files('areas/home/dashboardClient.vue', 'frame/layouth.vue') },
  { name: 'teamHome', test: files('areas/dashboard/dashboardProfessional.vue', 'areas/agenda/ItemLine.vue') },
  { name: 'shared', test: /\/src\/(?!areas\/)/, minShareCount: 2 },
  // Most of its folders meet on one screen.
  { name: 'agenda', test: /\/src\/areas\/agenda\/(?!history|items)/, minShareCount: 2 },
  // It needs a little of many areas, and would fetch the shared files of each.
  { name: 'clientMonth', test: files('areas/calendar/planification/clientPlanification.vue') },
  { name: folderOf, test: /\/src\/areas\//, minShareCount: 2 },
]

export default defineConfig({
  plugins: [loadAhead, vue(), filesOfScreens, textsAtDoor],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false', __VUE_PROD_DEVTOOLS__: 'false' },
  css: {
    preprocessorOptions: { scss: { quietDeps: true } },
    // Before iOS 16.4, phones pass over `width < 768px`, and over `not (…)`, which minifying makes of it.
    postcss: { plugins: [widthRanges(), hoverForPointers] },
  },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      // An index only hands on what stands beside it: who takes one part does not fetch the others.
      treeshake: {
        moduleSideEffects: [
          { test: /\/src\/.+\/index\.ts$/, sideEffects: false },
          { test: /\/intl-tel-input\/.+\/locale\//, sideEffects: false },
        ],
      },
      output: { codeSplitting: { groups } },
    },
  },
  test: {
    include: ['{src,server}/**/*.test.ts'],
    environment: 'node',
    setupFiles: ['src/kit/messages/inTests.ts'],
    // The checks run side by side, and on a busy machine each gets only a share of it.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    env: { TZ: process.env.TEST_ZONE ?? 'Europe/Madrid', DEMO_MESSAGES: '60' },
  },
})
