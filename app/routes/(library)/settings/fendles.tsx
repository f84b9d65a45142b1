import { FendlesManagerScreen } from '../../../features/fendles/manager/FendlesManagerScreen'

export default FendlesManagerScreen
