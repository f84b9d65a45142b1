import Darwin
import ExpoModulesCore

public final class ElapsedClockModule: Module {
  public func definition() -> ModuleDefinition {
    Name("ElapsedClock")

    Function("elapsed") { () -> Double in
      // Unlike `CLOCK_UPTIME_RAW`, this clock continues while the phone sleeps.
      Double(clock_gettime_nsec_np(CLOCK_MONOTONIC_RAW)) / 1_000_000
    }

    Function("bootId") { () -> String? in
      bootId()
    }
  }
}

private func bootId() -> String? {
  var size = 0
  guard sysctlbyname("kern.bootsessionuuid", nil, &size, nil, 0) == 0, size > 0 else { return nil }
  var text = [CChar](repeating: 0, count: size)
  guard sysctlbyname("kern.bootsessionuuid", &text, &size, nil, 0) == 0 else { return nil }
  return String(cString: text)
}
