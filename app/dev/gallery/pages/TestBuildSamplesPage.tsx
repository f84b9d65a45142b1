import { testBuildSamples } from '../../previews/TestBuildsPage'
import { SampleLinks } from '../SampleLinks'

export function TestBuildSamplesPage() {
  return <SampleLinks names={Object.keys(testBuildSamples)} pathname="/dev/test-builds" />
}
