import { SampleScreen } from '../../dev/frame/SampleScreen'

export default function SamplePage() {
  return <SampleScreen title="Saved places" isPushed />
}
