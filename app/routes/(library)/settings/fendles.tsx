import { FendlesManagerScreen } from '../../../fendles/manager/FendlesManagerScreen'

export default FendlesManagerScreen
