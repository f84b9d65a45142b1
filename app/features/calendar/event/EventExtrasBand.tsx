import { copyText } from '@fendles/app/base/frame/copyText'
import { openLink } from '@fendles/app/base/links/openLink'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { count } from '@fendles/core/wording/count'
import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import type { EventExtras, Guest, LinkOfEvent } from './eventExtras'
import { FactRow } from './FactRow'

export function EventExtrasBand({ extras }: { extras: EventExtras }) {
  const { tickets, bookingCode, source, link, guests } = extras
  const [showsGuests, setShowsGuests] = useState(false)
  if (!tickets && !bookingCode && !source && !link && guests.length === 0) return null
  return (
    <DocumentBand testID="event-extras">
      {tickets && <LinkRow label="Get tickets" link={tickets} testID="event-tickets" />}
      {bookingCode && (
        <FactRow
          label="Booking code"
          value={bookingCode}
          spokenLabel={`Booking code ${bookingCode}. Copy`}
          onPress={() => void copyText(bookingCode, { did: 'Copied', object: 'that code' })}
          testID="event-code"
        />
      )}
      {source && <LinkRow label="Saved from" link={source} testID="event-saved-from" />}
      {link && <LinkRow label="Link" link={link} testID="event-link" />}
      {guests.length > 0 && (
        <FactRow
          label="Guests"
          value={guestsWording(guests)}
          onPress={() => setShowsGuests(true)}
          testID="event-guests"
        />
      )}
      <GuestsSheet visible={showsGuests} guests={guests} onClose={() => setShowsGuests(false)} />
    </DocumentBand>
  )
}

function LinkRow({ label, link, testID }: { label: string; link: LinkOfEvent; testID: string }) {
  const { url, label: site } = link
  if (url === null) return <FactRow label={label} value={site} testID={testID} />
  return (
    <FactRow
      label={label}
      value={site}
      spokenLabel={`${label}, ${site}. Open`}
      onPress={() => void openLink(url)}
      testID={testID}
    />
  )
}

function guestsWording(guests: EventExtras['guests']): string {
  const going = guests.filter(({ answer }) => answer === 'Going').length
  return going === 0 ? count(guests.length, 'guest') : `${going} of ${guests.length} going`
}

type Props = { visible: boolean; guests: readonly Guest[]; onClose(): void }

function GuestsSheet({ visible, guests, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Guests" onClose={onClose} testID="guests-sheet">
        {guests.map(({ name, isYou, answer }, index) => (
          <Row
            // biome-ignore lint/suspicious/noArrayIndexKey: two guests may have the same name.
            key={index}
            title={isYou ? `${name} (you)` : name}
            trailing={answer}
            accessibilityLabel={`${name}${isYou ? ', you' : ''}, ${answer.toLowerCase()}`}
            last={index === guests.length - 1}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}
