import { syncSamples } from '../../SyncPage'
import { SampleLinks } from '../SampleLinks'

export function SyncSamplesPage() {
  return <SampleLinks names={Object.keys(syncSamples)} pathname="/dev/sync" />
}
