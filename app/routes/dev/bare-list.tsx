import { BareList } from '../../dev/BareList'

export default BareList
