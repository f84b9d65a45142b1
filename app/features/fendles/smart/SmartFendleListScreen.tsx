import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { ACTION } from '@fendles/core/wording/action'
import { AppText, EmptyState, HeaderControl, ListGroup, Row } from '@fendles/design'
import { CapturePlusIcon, SlidersIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { openSmartFendle } from './openSmartFendle'
import { SmartFendleSheet } from './SmartFendleSheet'
import { useSmartFendles } from './smartFendleReads'

export function SmartFendleListScreen() {
  const { secondary } = useTheme().color
  const [isMaking, setMaking] = useState(false)
  const make = () => setMaking(true)
  return (
    <SettingsPage
      title="Smart fendles"
      eyebrow="FENDLES ›"
      back="/settings/fendles"
      controls={<HeaderControl glyph={CapturePlusIcon} label="New smart fendle" onPress={make} />}
    >
      <FrameScroll>
        <AppText type="callout" color={secondary}>
          Saved filters find matching notes as your library changes.
        </AppText>
        <SmartFendleList onMake={make} />
      </FrameScroll>
      <SmartFendleSheet visible={isMaking} fendle={null} onClose={() => setMaking(false)} />
    </SettingsPage>
  )
}

function SmartFendleList({ onMake }: { onMake(): void }) {
  const { data: fendles, isFetched, isError, refetch } = useSmartFendles()
  if (fendles.length > 0)
    return (
      <ListGroup>
        {fendles.map(({ id, name }, index) => (
          <Row
            key={id}
            title={name}
            chevron
            last={index === fendles.length - 1}
            onPress={() => openSmartFendle(id)}
          />
        ))}
      </ListGroup>
    )
  if (isError)
    return (
      <EmptyState
        glyph={SlidersIcon}
        headline="Couldn’t read smart fendles."
        action={{ label: ACTION.tryAgain, onPress: refetch }}
      />
    )
  if (!isFetched) return <AppText type="callout">Loading smart fendles…</AppText>
  return (
    <EmptyState
      glyph={SlidersIcon}
      headline="No smart fendles yet"
      action={{ label: 'New smart fendle', onPress: onMake }}
    />
  )
}
