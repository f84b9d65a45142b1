import { expect, test } from 'vitest'
import { buildFolderBreakdown, formatImportSummaryLine } from './importWording'

test.each([
  ['1 note ready to import', { staged: 1, duplicates: 0, imported: 0 }],
  [
    '0 notes ready to import · 1,200 duplicates skipped',
    { staged: 0, duplicates: 1200, imported: 0, skippedEmpty: 0 },
  ],
  [
    '5 notes ready to import · 2 empty notes skipped',
    { staged: 5, duplicates: 0, imported: 0, skippedEmpty: 2 },
  ],
])('summarizes an import as “%s”', (line, counts) => {
  expect(formatImportSummaryLine(counts)).toBe(line)
})

test('sorts folders by size, and equal ones by their original order', () => {
  const folders = [
    // An escaped slash is part of a folder's name.
    { name: 'Work/Rome \\/ Lazio', count: 3 },
    { name: ' ', count: 7 },
    { name: 'Home', count: 3 },
  ]
  const labels = buildFolderBreakdown(folders).map(({ label }) => label)
  expect(labels).toEqual(['No folder', 'Work/Rome / Lazio', 'Home'])
})
