import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { AppText } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { SMART_FENDLES } from './openSmartFendle'
import { SmartFendleControls } from './SmartFendleControls'
import { SmartFendleNotes } from './SmartFendleNotes'
import { useIsSmartFendleGone, useSmartFendles } from './smartFendleReads'

export function SmartFendleScreen({ id }: { id: string }) {
  const { data: fendles, isError, refetch } = useSmartFendles()
  const isGone = useIsSmartFendleGone(id)
  const fendle = fendles.find((other) => other.id === id)
  const { filters, name = 'Smart fendle' } = fendle ?? {}
  if (fendle && filters) return <SmartFendleNotes fendle={fendle} filters={filters} />
  return (
    <ScreenFrame
      title={name}
      back={SMART_FENDLES}
      controls={fendle && <SmartFendleControls fendle={fendle} />}
    >
      <FrameScroll>
        {!fendle && isError && (
          <CouldNotRead glyph={FendlesIcon} object="that smart fendle" onRetry={refetch} />
        )}
        {(fendle || isGone) && (
          <AppText type="callout" role="alert">
            {fendle ? UNREADABLE : GONE}
          </AppText>
        )}
      </FrameScroll>
    </ScreenFrame>
  )
}

const UNREADABLE =
  'This smart fendle uses filters this app cannot read. Its saved definition has been kept.'
const GONE = 'This smart fendle is no longer available.'
