import { ConsolePage } from '@fendles/app/dev/ConsolePage'

export default ConsolePage
