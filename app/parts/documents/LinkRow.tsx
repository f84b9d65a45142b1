import { DenseRow } from '@fendles/design/rows/DenseRow'

type Props = { title: string; meta?: string | null; onPress(): void; testID?: string }

/** A row of a document that leads somewhere else. */
export function LinkRow({ title, meta, onPress, testID }: Props) {
  return (
    <DenseRow title={title} meta={meta ?? undefined} chevron onPress={onPress} testID={testID} />
  )
}
