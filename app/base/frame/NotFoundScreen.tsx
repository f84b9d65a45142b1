import { GateView } from './GateView'
import { openHome } from './navigation/openTab'
import { PageTitle } from './PageTitle'

export function NotFoundScreen() {
  return (
    <>
      <PageTitle title="Page not found" />
      <GateView
        headline="That page is gone."
        line="The link you followed points at a screen this app no longer has. Nothing you saved is affected."
        actions={[{ label: 'Go to Home', onPress: () => openHome() }]}
      />
    </>
  )
}
