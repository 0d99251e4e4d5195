(function () {
  const form = document.querySelector('form');
  if (form) {
    form.addEventListener('submit', () => (form.querySelector('.main').textContent = 'Booking…'));
    // Whoever comes back sees what is so by now.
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
  // The zone comes last: a browser that can't name its own leaves everything as it was sent.
  if (!Intl.DateTimeFormat().resolvedOptions().timeZone) return;
  tell('day', { weekday: 'long', month: 'long', day: 'numeric' });
  tell('hour', { hour: 'numeric', minute: '2-digit' });
  try {
    tell('zone', { timeZoneName: 'longGeneric' });
  } catch (_error) {
    // Older phones name only one half of the year.
    tell('zone', { timeZoneName: 'long' });
  }
})();
