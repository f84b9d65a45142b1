import { newId } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { defaultListView, type ListRow, type ListTable, type ListView } from './listTable'

const THIS_RUN = newId()

const storedView = z.object({
  sort: z.object({ by: z.string(), reversed: z.boolean() }),
  group: z.string().nullable(),
  filters: z.record(z.string(), z.array(z.string())),
  run: z.string().optional(),
})

export const writeListView = (view: ListView): string => JSON.stringify({ ...view, run: THIS_RUN })

/** Filters only last until the app is restarted; otherwise notes hidden by yesterday's filter would seem to be lost. */
export function readListView<Row extends ListRow>(
  text: string | null,
  table: ListTable<Row>,
): ListView {
  const usual = defaultListView(table)
  const stored = storedView.safeParse(parsedJson(text))
  if (!stored.success) return usual
  const { sort, group, filters, run } = stored.data
  const canSort = table.fields.some((field) => field.id === sort.by && field.sort)
  return {
    sort: canSort ? sort : usual.sort,
    group: group !== null && table.groups.includes(group) ? group : null,
    filters: run === THIS_RUN ? filters : {},
  }
}
