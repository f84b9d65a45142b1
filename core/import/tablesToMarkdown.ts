import { placeCells, readSpan, type SpanningCell } from '../values/placeCells'
import { cellToMarkdown } from './tagsToMarkdown'

/** Doesn't match around another table, which avoids quadratic time. */
const TABLE = /(?<!\\)<table(?=[\s>])(?:(?!<table[\s>]).)*?<\/table>\n*/gis
/** Some people put Markdown tables side by side into the cells of an HTML table. */
const MARKDOWN_TABLE = /\n[ \t]*\|[ :|-]+\|[ \t]*\n/
const TABLE_TAG = /[ \t]*<\/?(?:table|tbody|tr|td)(?:\s[^<>]*)?>[ \t]*/gi
const ROW_START = /<(?:tr|caption)(?=[\s>])/i
const CELL_START = /<t[dh](?=[\s>])/i
const REST_OF_TAG = /^[^<>]*>/
const SPAN = /(?<=\s)(col|row)span\s*=\s*["']?(\d+)/gi
/** How many columns a cell can span. Without a limit, a short text could become an enormous table. */
const MAX_COLUMNS = 20
const CELL_END = /<\/(?:t[dhr]|thead|tbody|tfoot|table|caption)>.*/is

/** Some editors write tables as HTML, on one line or on many. */
export function tablesToMarkdown(text: string): string {
  return text.replace(TABLE, (table, offset) => {
    if (MARKDOWN_TABLE.test(table)) return table.replace(TABLE_TAG, '').replace(/\n{3,}/g, '\n\n')
    const [, ...parts] = table.split(ROW_START)
    const rows = placeCells(parts.map(cellsOf), '').filter((cells) => cells.join('') !== '')
    const [header, ...others] = rows.map(lineOf)
    // Without rows, this is a text about HTML.
    if (!header) return table
    const rule = lineOf((rows[0] ?? []).map(() => '---'))
    const isAtStart = offset === 0 || text[offset - 1] === '\n'
    return `${isAtStart ? '' : '\n'}${[header, rule, ...others].join('\n')}\n\n`
  })
}

function cellsOf(row: string): SpanningCell<string>[] {
  const [caption = '', ...cells] = row.split(CELL_START)
  return (cells.length > 0 ? cells : [caption]).map((cell) => {
    const [tag = ''] = REST_OF_TAG.exec(cell) ?? []
    const spans = new Map(
      Array.from(tag.matchAll(SPAN), ([, name, value]) => [name?.toLowerCase(), value]),
    )
    const html = cell.slice(tag.length).replace(CELL_END, '')
    const text = cellToMarkdown(html.trim().replace(/\s*\n\s*/g, ' '))
    return {
      // Cells can't contain headings.
      content: text.replace(/(^|<br>)#{1,6} /g, '$1').replace(/(?<!\\)\|/g, '\\|'),
      columns: readSpan(spans.get('col'), MAX_COLUMNS),
      rows: readSpan(spans.get('row')),
    }
  })
}

const lineOf = (cells: readonly string[]) => `| ${cells.join(' | ')} |`
