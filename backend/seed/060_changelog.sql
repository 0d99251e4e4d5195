insert into changelog (published_at, platform, category, title, description, tags, version) values
  (now() - interval '2 days', 'mobile', 'feature', 'Make the app yours',
    'Choose light or dark mode and change every color in Settings. What you choose stays on your phone.',
    '{appearance,settings}', '1.0.0'),
  (now() - interval '9 days', 'both', 'improvement', 'Sign in and out of shifts in fewer taps',
    'Check-in now finds your location automatically and tells you right away if you are too far from the venue.',
    '{shifts}', '0.9.0');
