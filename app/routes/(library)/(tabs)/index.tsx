import { HomeScreen } from '@fendles/app/features/home/HomeScreen'

export default HomeScreen
