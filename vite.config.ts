/*
 * Configures the app's build, its development server and the tests. The plugins and the alias
 * serve the app and the unit tests, which extend this configuration; the server tests run in plain
 * Node and take over only the alias. The build empties `dist/app` alone, so the server's output in
 * `dist/server` survives it.
 */
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import dayjs from 'dayjs'
import Components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'
import { fetchFirst } from './scripts/fetchFirst.ts'
import { fontFiles } from './scripts/fontFiles.ts'
import { packParcels, parcels } from './scripts/parcels.ts'
import { precompress } from './scripts/precompress.ts'
import { iconSet } from './src/icons/plugin.ts'

/**
 * Shared because the `server` project doesn't extend the root configuration and would otherwise
 * not resolve `@`.
 */
const alias = { '@': fileURLToPath(new URL('./src', import.meta.url)) }

/** Node can't read style sheets, and tests need none. */
const importStyle = !process.env.VITEST

/**
 * `define` puts its text into the code as an expression, so `JSON.stringify` is what makes the
 * stamp a string rather than a number. The four proxied paths go to `API` if that is set,
 * otherwise to port 8080 on this machine.
 */
export default defineConfig({
  plugins: [
    vue(),
    iconSet(),
    Components({ dirs: ['src/components'], dts: 'src/components.d.ts', resolvers: [VantResolver({ importStyle })] }),
    packParcels(),
    fetchFirst(),
    fontFiles(),
    precompress(),
  ],
  resolve: { alias },
  define: { 'import.meta.env.VITE_BUILD_STAMP': JSON.stringify(dayjs().format('YYYYMMDDHHmm')) },
  build: {
    target: ['chrome83', 'safari14'],
    outDir: 'dist/app',
    // The register of fixed assets has the usual name.
    assetsDir: 'built',
    emptyOutDir: true,
    reportCompressedSize: false,
    rolldownOptions: { output: { codeSplitting: { groups: parcels } } },
  },
  server: {
    proxy: Object.fromEntries(
      ['/api/', '/app/', '/common/', '/rivazuzaru/'].map((path) => [path, process.env.API ?? 'http://localhost:8080']),
    ),
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts'],
          environment: 'happy-dom',
          setupFiles: ['src/app/testSetup.ts'],
          testTimeout: 20_000,
        },
      },
      {
        resolve: { alias },
        test: {
          name: 'server',
          include: ['server/**/*.test.ts'],
          environment: 'node',
          globalSetup: ['server/testing/template.ts'],
          // Those with many clients at once take long on a busy machine.
          testTimeout: 90_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
})
