import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { EmptyState } from '@fendles/design'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { shelfNouns } from '../shelfNouns'
import type { ThingList } from './thingList'

type Props = {
  list: ThingList
  /** Whether the list has contained a thing since the page opened. */
  hadSome: boolean
}

export function NoThings({ list, hadSome }: Props) {
  const { kind, comesFrom, nothingYet } = list
  // Saved links are listed as articles even if AI is off.
  const needsAi = useAiConsent() === 'off' && kind !== 'article_paper'
  const { many } = thingKinds[kind].wording
  const noun = shelfNouns[kind]
  const headline = nothingYet ?? `No ${noun}s yet`
  const newNote = { label: 'New note', onPress: () => openNewNote() }
  const state = { glyph: kindGlyphs[kind], testID: 'no-things' }
  if (hadSome) {
    return (
      <EmptyState
        {...state}
        headline={`Nothing in ${many} any more`}
        line={`${many} comes back when you save one.`}
        action={newNote}
      />
    )
  }
  if (!needsAi)
    return <EmptyState {...state} headline={headline} line={comesFrom} action={newNote} />
  return (
    <EmptyState
      {...state}
      headline={headline}
      line={aiOff.needs(`Recognising ${noun}s`)}
      action={{ label: ACTION.openSettings, onPress: openAiSettings }}
    />
  )
}
