import { SampleTabs } from '../../../dev/frame/SampleTabs'

export default SampleTabs
