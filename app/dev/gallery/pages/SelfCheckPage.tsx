import { SettingsJobRow } from '@fendles/app/parts/settings/rows/SettingsJobRow'
import { ListGroup } from '@fendles/design'
import { NATIVE_CHECK_WORDING, useNativeLibraryCheck } from '../../self-check/useNativeLibraryCheck'

export function SelfCheckPage() {
  const { detail, running, onRun } = useNativeLibraryCheck()
  const { title, run, running: checking } = NATIVE_CHECK_WORDING
  return (
    <ListGroup>
      <SettingsJobRow
        title={title}
        detail={detail}
        action={
          running
            ? { kind: 'working', label: checking }
            : { kind: 'rest', label: run, onPress: onRun }
        }
        last
      />
    </ListGroup>
  )
}
