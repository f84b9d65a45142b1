import { ConsolePage } from '../../../dev/ConsolePage'

export default ConsolePage
