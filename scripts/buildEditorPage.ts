import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, watch, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { buildSync } from 'esbuild'

const SOURCE = join(import.meta.dirname, '../app/parts/editor/page')
/** The app includes this file as an asset. */
const PAGE = join(SOURCE, 'dist/editor.html')

/**
 * Bundles the editor page with its script and styles into one file, because the page isn't allowed to load anything
 * else.
 */
export function buildEditorPage(): void {
  const script = bundle('main.ts').replaceAll('</script', '<\\/script')
  const hash = createHash('sha256').update(script).digest('base64')
  const page = readFileSync(join(SOURCE, 'page.html'), 'utf8')
    .replace("script-src 'none'", `script-src 'sha256-${hash}'`)
    .replace('<style>', () => `<style>${bundle('page.css')}`)
    .replace('<script type="module">', () => `<script type="module">${script}`)
  // Don't write an unchanged file, because its new date would cause the app to be built again.
  if (existsSync(PAGE) && readFileSync(PAGE, 'utf8') === page) return
  mkdirSync(dirname(PAGE), { recursive: true })
  writeFileSync(PAGE, page)
}

export function watchEditorPage(): void {
  buildEditorPage()
  watch(SOURCE, () => {
    try {
      buildEditorPage()
    } catch (error) {
      // Code that is still being written may be invalid. The bundler has already printed the error.
      if (!(error instanceof Error)) throw error
    }
  })
}

function bundle(file: string): string {
  const { outputFiles } = buildSync({
    entryPoints: [join(SOURCE, file)],
    bundle: true,
    minify: true,
    write: false,
    format: 'esm',
    target: ['es2022', 'safari16.4', 'chrome111'],
  })
  return outputFiles[0]?.text.trim() ?? ''
}

if (process.argv[1] === import.meta.filename) buildEditorPage()
