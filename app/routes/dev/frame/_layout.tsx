import { SampleTabs } from '@fendles/app/dev/frame/SampleTabs'

export default SampleTabs
