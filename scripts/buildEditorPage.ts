import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, watch, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { buildSync } from 'esbuild'

const SOURCE = join(import.meta.dirname, '../app/parts/editor/page')
/** The app takes it from there as an asset. */
const PAGE = join(SOURCE, 'dist/editor.html')

/** Puts the editor page with its script and styles into one file, as it may load nothing else. */
export function buildEditorPage(): void {
  const script = bundle('main.ts').replaceAll('</script', '<\\/script')
  const hash = createHash('sha256').update(script).digest('base64')
  const page = readFileSync(join(SOURCE, 'page.html'), 'utf8')
    .replace("script-src 'none'", `script-src 'sha256-${hash}'`)
    .replace('<style>', () => `<style>${bundle('page.css')}`)
    .replace('<script type="module">', () => `<script type="module">${script}`)
  // A new date alone would make the app build anew.
  if (existsSync(PAGE) && readFileSync(PAGE, 'utf8') === page) return
  mkdirSync(dirname(PAGE), { recursive: true })
  writeFileSync(PAGE, page)
}

/** Builds the page now and whenever its own code changes. */
export function watchEditorPage(): void {
  buildEditorPage()
  watch(SOURCE, () => {
    try {
      buildEditorPage()
    } catch (error) {
      // Half-written code; the bundler has said so already.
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
