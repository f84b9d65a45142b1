import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { BrowserLevels, type BrowserLevelsProps } from './BrowserLevels'
import { BrowserLoading } from './BrowserLoading'
import { hasFendles } from './browserLevel'
import { NoFendles } from './NoFendles'
import { useBrowserLibrary } from './useBrowserLibrary'

type Props = Omit<BrowserLevelsProps, 'library'>

/** Shows one level of the fendle tree at a time. */
export function BrowserBody(props: Props) {
  const { library, isComplete, isFetched, isError, refetch } = useBrowserLibrary()
  const isFilled = hasFendles(library)
  const isReady = isComplete && (isFilled || isFetched)
  const isWaiting = useReadWait(!isReady && !isError)
  if (isWaiting)
    return (
      <PlaceholderOrTrouble>
        <BrowserLoading columns={props.columns} label="Loading your fendles" />
      </PlaceholderOrTrouble>
    )
  if (isReady && isFilled) return <BrowserLevels {...props} library={library} />
  if (isReady) return <NoFendles onCreate={() => props.doors.onCreateFendle(null)} />
  if (!isError) return null
  return <CouldNotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
}
