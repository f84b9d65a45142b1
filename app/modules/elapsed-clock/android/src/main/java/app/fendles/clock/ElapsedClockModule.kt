package app.fendles.clock

import android.os.SystemClock
import android.provider.Settings
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class ElapsedClockModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("ElapsedClock")

    Function("elapsed") {
      SystemClock.elapsedRealtime().toDouble()
    }

    Function("bootId") {
      val settings = appContext.reactContext?.contentResolver
      settings?.let { Settings.Global.getString(it, Settings.Global.BOOT_COUNT) }
    }
  }
}
