import { DenseRow } from '@fendles/design/rows/DenseRow'

type Props = {
  title: string
  meta?: string | null
  onPress(): void
  accessibilityLabel?: string
  testID?: string
}

export function LinkRow({ meta, ...row }: Props) {
  return <DenseRow {...row} meta={meta ?? undefined} chevron />
}
