import { SampleScreen } from '@fendles/app/dev/frame/SampleScreen'

export default function SampleFendles() {
  return <SampleScreen title="Fendles" />
}
