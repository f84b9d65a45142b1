import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { personInitials } from '@fendles/design/header/personInitials'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { useAuth } from '../../base/account/auth'
import { useMoment } from '../../base/dates/useMoment'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openAsk } from '../../base/frame/navigation/openAsk'
import { openCatchUp } from '../../base/frame/navigation/openCatchUp'
import { openPage } from '../../base/frame/navigation/openPage'
import { openSearch } from '../../base/frame/navigation/openSearch'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useStatus } from '../../base/library/useClient'
import { PlannedShape } from '../../parts/librarian/PlannedShape'
import { useSuggestionsWaiting } from '../../parts/librarian/suggestions/useSuggestionsWaiting'
import { WaitingCard } from '../../parts/librarian/suggestions/WaitingCard'
import { waitingRow } from '../../parts/librarian/suggestions/waitingSources'
import { keptOnHomeLine } from '../../parts/notes/kept/keptTextWording'
import { useKeptTexts } from '../../parts/notes/kept/useKeptTexts'
import { HomeTiles } from './grid/HomeTiles'
import { HomeMastheadTitle } from './HomeMastheadTitle'
import { LastSave } from './LastSave'
import { RecentNotes } from './RecentNotes'
import { Receipts } from './receipts/Receipts'
import { SharingNews } from './SharingNews'
import { syncTrouble } from './syncTrouble'
import { TodayCard } from './TodayCard'
import { Unfolding } from './Unfolding'

export function HomeScreen() {
  const moment = useMoment()
  const person = useAuth()
  return (
    <ScreenFrame
      testID="home"
      name="Home"
      title={<HomeMastheadTitle {...moment} />}
      controls={
        <HeaderCircles
          initials={person ? personInitials(person) : undefined}
          onSearch={() => openSearch()}
          onAsk={() => openAsk()}
          onOpenSettings={() => openPage('/settings')}
        />
      }
    >
      <FrameScroll>
        <LastSave zone={moment.zone} />
        <SyncTrouble />
        <TodayCard {...moment} />
        <SharingNews />
        <WhatWaits />
        <Receipts now={moment.now} />
        <RecentNotes {...moment} />
        <HomeTiles {...moment} />
      </FrameScroll>
    </ScreenFrame>
  )
}

function SyncTrouble() {
  const { texts } = useKeptTexts()
  const openSync = () => openPage('/settings/sync')
  return (
    <Unfolding value={syncTrouble(useStatus()) ?? keptOnHomeLine(texts)}>
      {(title) => (
        <MessageCard
          kind="failure"
          text={title}
          action={{ label: 'Fix it', onPress: openSync }}
          onOpen={openSync}
          testID="sync-trouble"
        />
      )}
    </Unfolding>
  )
}

/** Suggestions that wait for the person's decision, and the Librarian's plan for reorganizing the fendles. */
function WhatWaits() {
  const waiting = useSuggestionsWaiting()
  return (
    <>
      <Unfolding value={waitingRow(waiting)}>
        {(row) => <WaitingCard row={row} onPress={openCatchUp} testID="what-waits" />}
      </Unfolding>
      <Unfolding value={waiting.plans[0] ?? null}>
        {(plan) => <PlannedShape plan={plan} />}
      </Unfolding>
    </>
  )
}
