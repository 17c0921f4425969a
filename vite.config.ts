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
    test: /\/src\/(areas\/accounts\/(login|index)|frame\/(layoutPages|Topnavbarh)\.|kit\/(layout\/(Failed|Loading)State|forms\/firstError|media\/videoSites)|core\/(signUpKeys|helpers\/(money|numbers))|frame\/integrations|both\/(accountRules|bounds|products|storedNumber|storedWords|videoAddress))/,
  },
  { name: 'predictions', test: /\/src\/core\/connection\/predictions\.ts/ },
  { name: 'landing', test: /\/src\/(areas\/landing\/landingTrainers|frame\/layoutLanding)\.vue/ },
  { name: 'fields', test: /\/src\/(kit\/(forms\/plainFields|inputs\/CheckBox)|core\/phoneApp\/stores)\./ },
  { name: 'signUp', test: /\/src\/areas\/sign-up\/(signupFormClients|checkoutCompleted)\.vue/ },
  { name: 'home', test: /\/src\/(areas\/home\/dashboardClient|frame\/layouth)\.vue/ },
  { name: 'teamHome', test: /\/src\/areas\/(dashboard\/dashboardProfessional|agenda\/ItemLine)\.vue/ },
  { name: 'shared', test: /\/src\/(?!areas\/)/, minShareCount: 2 },
  // Most of its folders meet on one screen.
  { name: 'agenda', test: /\/src\/areas\/agenda\/(?!history|items)/, minShareCount: 2 },
  // It needs a little of many areas, and would fetch the shared files of each.
  { name: 'clientMonth', test: /\/src\/areas\/calendar\/planification\/clientPlanification\.vue/ },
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
