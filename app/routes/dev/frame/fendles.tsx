import { SampleScreen } from '../../../dev/frame/SampleScreen'

export default function SampleFendles() {
  return <SampleScreen title="Fendles" />
}
