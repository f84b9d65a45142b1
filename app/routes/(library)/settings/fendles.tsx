import { FendlesManagerScreen } from '@fendles/app/features/fendles/manager/FendlesManagerScreen'

export default FendlesManagerScreen
