(function () {
  const form = document.querySelector('form');
  if (form) {
    form.addEventListener('submit', () => (form.querySelector('.main').textContent = 'Booking…'));
    // Browsers show a kept copy of the page when somebody goes back to it. Times may have been taken since, so it is loaded
    // again.
    window.addEventListener('pageshow', (event) => event.persisted && location.reload());
  }

  function tell(name, parts) {
    document.querySelectorAll('[data-' + name + ']').forEach(function (place) {
      const time = new Date(place.getAttribute('data-' + name));
      const words = new Intl.DateTimeFormat('en-US', parts).formatToParts(time);
      const zone = words.find((part) => part.type === 'timeZoneName');
      place.textContent = zone ? zone.value : words.map((part) => part.value).join('');
    });
  }
  // Shows all times in the phone's own time zone. If the browser can't name that zone, the page keeps the times as they were
  // sent.
  if (!Intl.DateTimeFormat().resolvedOptions().timeZone) return;
  tell('day', { weekday: 'long', month: 'long', day: 'numeric' });
  tell('hour', { hour: 'numeric', minute: '2-digit' });
  try {
    tell('zone', { timeZoneName: 'longGeneric' });
  } catch (_error) {
    // Older browsers only know names for summer or winter time, such as Eastern Standard Time.
    tell('zone', { timeZoneName: 'long' });
  }
})();
