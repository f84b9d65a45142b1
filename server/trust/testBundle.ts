import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { build, type Plugin } from 'esbuild'

const ROOT = join(import.meta.dirname, '../..')
const FOLDER = join(ROOT, 'node_modules/.cache/test-bundles')

const bundles = new Map<string, Promise<string>>()

/**
 * Bundles a script and returns the bundle's path. Loading the script's thousand TypeScript files one by one would take
 * four times as much processor time.
 */
export function bundleScript(script: string): Promise<string> {
  const bundle = bundles.get(script) ?? writeBundle(script)
  bundles.set(script, bundle)
  return bundle
}

async function writeBundle(script: string): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [script],
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    alias: { '@fendles/core': join(ROOT, 'core'), '@fendles/client': join(ROOT, 'client') },
    plugins: [keepFolders],
    write: false,
  })
  const file = join(FOLDER, basename(script).replace(/ts$/, 'mjs'))
  await mkdir(FOLDER, { recursive: true })
  // Written under a temporary name first, because other test workers may write or run the same file.
  const unfinished = `${file}-${process.pid}`
  await writeFile(unfinished, outputFiles[0]?.contents ?? '')
  await rename(unfinished, file)
  return file
}

/**
 * Replaces `import.meta.dirname` with the source file's folder, because the server finds its
 * samples and thread scripts relative to that folder.
 */
const keepFolders: Plugin = {
  name: 'keep folders',
  setup({ onLoad }) {
    onLoad({ filter: /\/server\/.*\.ts$/ }, async ({ path }) => {
      const source = await readFile(path, 'utf8')
      const folder = JSON.stringify(dirname(path))
      return { contents: source.replaceAll('import.meta.dirname', folder), loader: 'ts' }
    })
  },
}
