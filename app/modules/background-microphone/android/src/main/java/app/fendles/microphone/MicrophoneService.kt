package app.fendles.microphone

import android.app.Notification
import android.app.PendingIntent
import android.app.Service
import android.content.Intent
import android.content.pm.ServiceInfo
import android.os.IBinder
import androidx.core.app.NotificationChannelCompat
import androidx.core.app.NotificationCompat
import androidx.core.app.NotificationManagerCompat
import androidx.core.app.ServiceCompat

private const val CHANNEL = "microphone"
private const val NOTIFICATION_ID = 1

/** While this service runs, the app can record with the screen off or while another app is open. */
class MicrophoneService : Service() {
  override fun onBind(intent: Intent?): IBinder? = null

  override fun onStartCommand(intent: Intent?, flags: Int, startId: Int): Int {
    try {
      val type = ServiceInfo.FOREGROUND_SERVICE_TYPE_MICROPHONE
      ServiceCompat.startForeground(this, NOTIFICATION_ID, notification(), type)
    } catch (error: RuntimeException) {
      // Android refuses this if the app has gone to the background in the meantime.
      stopSelf()
    }
    return START_NOT_STICKY
  }

  private fun notification(): Notification {
    val importance = NotificationManagerCompat.IMPORTANCE_LOW
    val channel = NotificationChannelCompat.Builder(CHANNEL, importance).setName("Microphone")
    NotificationManagerCompat.from(this).createNotificationChannel(channel.build())
    val openApp = packageManager.getLaunchIntentForPackage(packageName)?.let {
      PendingIntent.getActivity(this, 0, it, PendingIntent.FLAG_IMMUTABLE)
    }
    return NotificationCompat.Builder(this, CHANNEL)
      .setSmallIcon(android.R.drawable.ic_btn_speak_now)
      .setContentTitle("Fendles is listening")
      .setContentText("Tap to return to your recording")
      .setContentIntent(openApp)
      .setOngoing(true)
      .build()
  }
}
