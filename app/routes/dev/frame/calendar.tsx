import { SampleScreen } from '../../../dev/frame/SampleScreen'

export default function SampleCalendar() {
  return <SampleScreen title="Calendar" />
}
