import { SampleScreen } from '../../../dev/frame/SampleScreen'

export default function SampleHome() {
  return <SampleScreen title="Home" />
}
