import { withFileNames } from '@fendles/core/files/fileLinks'

const STYLE = `
  body { font: 16px system-ui; color: #111; margin: 36px }
  h1 { font-size: 26px }
  pre { font: inherit; line-height: 1.6; white-space: pre-wrap; overflow-wrap: anywhere }
  small { color: #555 }`

/** A note as a page to print. Its text stands there as it was written, so no part of it can run. */
export function printableNote(title: string | null, text: string): string {
  const heading = escaped(title || 'Untitled note')
  return `<!doctype html>
<html>
<head><meta charset="utf-8"><title>${heading}</title><style>${STYLE}</style></head>
<body>
<h1>${heading}</h1>
<pre>${escaped(withFileNames(text))}</pre>
<small>Pictures, files and recordings are not printed. Use Export note to keep the original files.</small>
</body>
</html>`
}

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

function escaped(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign)
}
