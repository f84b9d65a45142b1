import { SampleScreen } from '@fendles/app/dev/frame/SampleScreen'

export default function SampleCalendar() {
  return <SampleScreen title="Calendar" />
}
