import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  publicDir: false,
  build: {
    ssr: true,
    outDir: 'dist/server',
    emptyOutDir: true,
    target: 'node20',
    rolldownOptions: {
      input: { main: 'server/main.ts', bench: 'bench/main.ts', invoiceReader: 'server/adapters/invoiceReader/program.ts' },
      // Code that both use lies beside them: the server looks for the app's pages from where it lies.
      output: { chunkFileNames: '[name].js' },
    },
  },
})
