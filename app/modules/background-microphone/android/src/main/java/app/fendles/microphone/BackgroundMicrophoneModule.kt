package app.fendles.microphone

import android.content.Intent
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class BackgroundMicrophoneModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("BackgroundMicrophone")

    Function("keep") { keep() }

    Function("letGo") { letGo() }

    // When the app's JavaScript reloads, the code that should have called `letGo` is gone.
    OnDestroy { letGo() }
  }

  private fun keep() {
    val context = appContext.reactContext ?: return
    try {
      context.startService(Intent(context, MicrophoneService::class.java))
    } catch (error: IllegalStateException) {
      // Apps can't start services from the background. Recording continues until Android stops it.
    }
  }

  private fun letGo() {
    val context = appContext.reactContext ?: return
    context.stopService(Intent(context, MicrophoneService::class.java))
  }
}
