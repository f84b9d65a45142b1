import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { nameSpeaker } from '@fendles/client/writes/recordings/nameSpeaker'
import { SPEAKER_NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import type { Speaker } from '@fendles/core/recordings/spokenParagraphs'
import { failure } from '@fendles/core/wording/failure'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'

type Props = {
  recordingId: string
  speaker: Speaker | null
  onClose(): void
}

export function SpeakerNameSheet({ recordingId, speaker, onClose }: Props) {
  const client = useClient()
  async function save({ id }: Speaker, name: string): Promise<void> {
    const naming = client.write(nameSpeaker, { recordingId, speaker: id, name })
    if (await succeedsOrShowsError(naming, failure({ verb: 'save', object: 'that name' })))
      onClose()
  }
  return (
    <AppSheet visible={speaker !== null} onClose={onClose}>
      {speaker && <NameForm speaker={speaker} onSave={(name) => void save(speaker, name)} />}
    </AppSheet>
  )
}

function NameForm({ speaker, onSave }: { speaker: Speaker; onSave(name: string): void }) {
  const [name, setName] = useState(speaker.name)
  const save = () => onSave(name.trim())
  return (
    <SheetShell
      variant="editor"
      title={`Who is ${speaker.numbered}?`}
      buttons={[{ label: 'Save', onPress: save }]}
      testID="speaker-sheet"
    >
      <SheetField
        label="Name"
        value={name}
        onChangeText={setName}
        placeholder={speaker.numbered}
        maxLength={SPEAKER_NAME_MAX_LENGTH}
        autoFocus
        autoCapitalize="words"
        returnKeyType="done"
        onSubmitEditing={save}
      />
    </SheetShell>
  )
}
