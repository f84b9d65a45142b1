import { useScreenReader } from '@fendles/app/base/frame/chrome/useScreenReader'
import type { NameListProps } from './NameListProps'
import { NamesBesidePreview } from './NamesBesidePreview'
import { NamesWithPreview } from './NamesWithPreview'

export function NameList<Row extends { id: string }>(props: NameListProps<Row>) {
  // With a screen reader, the preview must directly follow its row, and scrolling must not change the selection.
  const isBeside = !useScreenReader() && props.columns.mode === 'two'
  return isBeside ? <NamesBesidePreview {...props} /> : <NamesWithPreview {...props} />
}
