import { useScreenReader } from '@fendles/app/base/frame/chrome/useScreenReader'
import type { NameListProps } from './NameListProps'
import { NamesBesidePreview } from './NamesBesidePreview'
import { NamesWithPreview } from './NamesWithPreview'

export function NameList<Row extends { id: string }>(props: NameListProps<Row>) {
  // Read aloud, a preview belongs right after its row, and scrolling mustn't select.
  const isBeside = !useScreenReader() && props.columns.mode === 'two'
  return isBeside ? <NamesBesidePreview {...props} /> : <NamesWithPreview {...props} />
}
