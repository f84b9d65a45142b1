import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows, noteRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { textOfNotesRead } from './citedNotes'

test('reads the text of cited notes, followed by the web address they were saved from', async () => {
  const db = await openTestLibrary()
  const [id, source_url] = [idFrom('bread'), 'https://example.org/bread']
  await addRows(db, notes, [noteRow({ id, content: 'Rye', source_url })])
  expect(await readOnce(db, textOfNotesRead([id]))).toEqual([{ text: `Rye ${source_url}` }])
  await db.close()
})
