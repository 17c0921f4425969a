import { fileURLToPath } from 'node:url'
import widthRanges from '@csstools/postcss-media-minmax'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false', __VUE_PROD_DEVTOOLS__: 'false' },
  css: {
    preprocessorOptions: { scss: { quietDeps: true } },
    // Before iOS 16.4, phones pass over `width < 768px`, and over `not (…)`, which minifying makes of it.
    postcss: { plugins: [widthRanges()] },
  },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 700,
    // What every page needs travels as one file: it compresses better, and costs one request.
    rolldownOptions: { output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } } },
  },
  test: {
    include: ['{src,server}/**/*.test.ts'],
    environment: 'node',
    // The checks run side by side, and on a busy machine each gets only a share of it.
    testTimeout: 30_000,
    hookTimeout: 30_000,
    env: { TZ: process.env.TEST_ZONE ?? 'Europe/Madrid' },
  },
})
