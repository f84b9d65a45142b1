import { RootLayout } from '../root/RootLayout'

export default RootLayout
