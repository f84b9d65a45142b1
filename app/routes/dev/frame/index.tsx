import { SampleScreen } from '@fendles/app/dev/frame/SampleScreen'

export default function SampleHome() {
  return <SampleScreen title="Home" />
}
