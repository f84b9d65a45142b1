import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{core,client,design,app,server}/**/*.test.ts'],
    exclude: ['**/node_modules/**'],
  },
})
