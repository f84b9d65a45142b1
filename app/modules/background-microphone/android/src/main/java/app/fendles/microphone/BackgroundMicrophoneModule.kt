package app.fendles.microphone

import android.content.Intent
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class BackgroundMicrophoneModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("BackgroundMicrophone")

    Function("keep") { keep() }

    Function("letGo") { letGo() }

    // The app's code starts anew, and nobody else would call it.
    OnDestroy { letGo() }
  }

  private fun keep() {
    val context = appContext.reactContext ?: return
    try {
      context.startService(Intent(context, MicrophoneService::class.java))
    } catch (error: IllegalStateException) {
      // The app isn't in front any more. It records for as long as Android lets it.
    }
  }

  private fun letGo() {
    val context = appContext.reactContext ?: return
    context.stopService(Intent(context, MicrophoneService::class.java))
  }
}
