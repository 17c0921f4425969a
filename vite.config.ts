import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import widthRanges from '@csstools/postcss-media-minmax'
import vue from '@vitejs/plugin-vue'
import type { AtRule, Plugin } from 'postcss'
import { defineConfig } from 'vitest/config'
import { filesOfScreens, loadAhead, textsOfFirstPage } from './scripts/pagePlugins.ts'

/** Limits `:hover` styles to devices with a pointer. On phones, they would stay after a tap. */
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

/** Returns the folder of a file within its area, such as "clients-list". */
const areaFolderOf = (id: string) => /\/src\/areas\/(.+)\//.exec(id)?.[1]?.replaceAll('/', '-') ?? null

/** Returns a pattern for these files. Throws if one was renamed, because the chunks would then change unnoticed. */
const filesAt = (...paths: readonly string[]) => {
  const missing = paths.find(path => !existsSync(new URL(`./src/${path}`, import.meta.url)))
  if (missing) throw new Error(`vite.config.ts names "src/${missing}", which does not exist.`)
  return new RegExp(`/src/(${paths.join('|')})`)
}

/**
 * The chunks of the built page. A few larger files load faster on a slow connection than many small ones. A module
 * goes into the first group that matches it, together with everything that it imports. Modules that only one screen
 * needs are in the chunk of that screen. A screen that needs one module of a chunk loads the whole chunk, and all chunks
 * that this one imports. Therefore, the small modules that many screens share are in the first groups.
 */
const groups = [
  { name: 'start', tags: ['$initial' as const] },
  // Not in `basics`, because `common` needs this module, but nothing else of `basics`.
  { name: 'numbers', test: filesAt('core/helpers/numbers.ts') },
  {
    // Small modules that the public pages share with the pages for signed-in users.
    name: 'basics',
    test: filesAt(
      ...['areas/accounts/index.ts', 'areas/prices/index.ts', 'both/plainText.ts', 'both/storedWords.ts'],
      ...['both/subscribeRules.ts', 'core/phoneApp/stores.ts', 'frame/integrations.ts'],
      ...['frame/Topnavbarh.vue', 'kit/actions/IconButton.vue', 'kit/dialogs/closeByKey.ts'],
      ...['kit/grid/growingList.ts', 'kit/inputs/CheckBox.vue'],
    ),
  },
  {
    // The bars, and small modules that the first pages after the sign-in share.
    name: 'frame',
    test: filesAt(
      ...['frame/layouth.vue', 'frame/TopNavMobile.vue', 'frame/UpdateBanner.vue', 'frame/ClientPicture.vue'],
      ...['frame/clientFileSection.ts', 'kit/actions/FloatingAdd.vue', 'kit/inputs/SearchInput.vue'],
      ...['areas/clients/ClientsNavbar.vue', 'areas/clients/people.ts', 'areas/clients/requirePhone.ts'],
      ...['areas/subscriptions/changeSubscription.ts', 'areas/subscriptions/labels.ts'],
    ),
  },
  { name: 'grid', test: filesAt('kit/grid/DataGrid.vue') },
  // Modules that most dialogs use.
  { name: 'common', test: /\/src\//, minShareCount: 60 },
  { name: 'forms', test: /\/src\/kit\/(forms|inputs|layout)\//, minShareCount: 15 },
  { name: 'predictions', test: filesAt('core/connection/predictions.ts') },
  { name: 'landing', test: filesAt('areas/landing/landingTrainers.vue', 'frame/layoutLanding.vue') },
  {
    name: 'signUp',
    test: filesAt('areas/sign-up/signupFormClients.vue', 'areas/sign-up/checkoutCompleted.vue'),
  },
  { name: 'home', test: filesAt('areas/home/dashboardClient.vue') },
  {
    name: 'teamHome',
    test: filesAt('areas/dashboard/dashboardProfessional.vue', 'areas/agenda/ItemLine.vue'),
  },
  { name: 'shared', test: /\/src\/(?!areas\/)/, minShareCount: 2 },
  // One screen uses most folders of this area, so they are not split by folder.
  { name: 'agenda', test: /\/src\/areas\/agenda\/(?!history|items)/, minShareCount: 2 },
  // Uses small parts of many areas. Without its own group, it would load the chunks of all of them.
  { name: 'clientMonth', test: filesAt('areas/calendar/planification/clientPlanification.vue') },
  { name: areaFolderOf, test: /\/src\/areas\//, minShareCount: 2 },
]

export default defineConfig({
  plugins: [loadAhead, vue(), filesOfScreens, textsOfFirstPage],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false', __VUE_PROD_DEVTOOLS__: 'false' },
  css: {
    preprocessorOptions: { scss: { quietDeps: true } },
    // Before iOS 16.4, phones ignore media queries such as `width < 768px`, and the `not (…)` to which they are minified.
    postcss: { plugins: [widthRanges(), hoverForPointers] },
  },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      // An `index.ts` only exports from other files. Importing one of its exports must not load the other files.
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
    // Newer versions of Node.js have a `localStorage` of their own, which would hide that of the simulated page.
    execArgv: 'localStorage' in globalThis ? ['--no-experimental-webstorage'] : [],
    setupFiles: ['src/kit/messages/testSetup.ts'],
    // Tests take longer when all checks run at the same time.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    env: { TZ: process.env.TEST_ZONE ?? 'Europe/Madrid', DEMO_MESSAGES: '60' },
  },
})
