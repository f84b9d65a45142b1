import { cellToMarkdown } from './tagsToMarkdown'

/** Doesn't match around another table, which avoids quadratic time. */
const TABLE = /(?<!\\)<table(?=[\s>])(?:(?!<table[\s>]).)*?<\/table>\n*/gis
const ROW_START = /<(?:tr|caption)(?=[\s>])/i
const CELL_START = /<t[dh](?=[\s>])/i
const REST_OF_TAG = /^[^<>]*>/
const CELL_END = /<\/(?:t[dhr]|thead|tbody|tfoot|table|caption)>.*/is

/** Some editors write tables as HTML, on one line or on many. */
export function tablesToMarkdown(text: string): string {
  return text.replace(TABLE, (table, offset) => {
    const [, ...parts] = table.split(ROW_START)
    const rows = parts.map(cellsOf).filter((cells) => cells.join('') !== '')
    const columns = Math.max(...rows.map((cells) => cells.length))
    const [header, ...others] = rows.map((cells) => lineOf(cells, columns))
    // Without rows, this is a text about HTML.
    if (!header) return table
    const rule = lineOf(Array<string>(columns).fill('---'), columns)
    const isAtStart = offset === 0 || text[offset - 1] === '\n'
    return `${isAtStart ? '' : '\n'}${[header, rule, ...others].join('\n')}\n\n`
  })
}

function cellsOf(row: string): string[] {
  const [caption = '', ...cells] = row.split(CELL_START)
  return (cells.length > 0 ? cells : [caption]).map((cell) => {
    const html = cell.replace(REST_OF_TAG, '').replace(CELL_END, '')
    const text = cellToMarkdown(html.trim().replace(/\s*\n\s*/g, ' '))
    // Cells can't contain headings.
    return text.replace(/(^|<br>)#{1,6} /g, '$1').replace(/(?<!\\)\|/g, '\\|')
  })
}

/** Adds empty cells if other rows have more, because Markdown drops cells that the header doesn't have. */
function lineOf(cells: readonly string[], columns: number): string {
  const missing = Array<string>(columns - cells.length).fill('')
  return `| ${[...cells, ...missing].join(' | ')} |`
}
