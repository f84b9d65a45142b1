Pod::Spec.new do |s|
  s.name           = 'ElapsedClock'
  s.version        = '1.0.0'
  s.summary        = 'A clock that continues while the phone sleeps and that nobody can change'
  s.license        = 'UNLICENSED'
  s.author         = 'Fendles'
  s.homepage       = 'https://fendles.app'
  s.platforms      = { :ios => '16.4' }
  s.swift_version  = '5.9'
  s.source         = { git: '' }
  s.static_framework = true
  s.source_files   = '**/*.swift'
  s.dependency 'ExpoModulesCore'
end
