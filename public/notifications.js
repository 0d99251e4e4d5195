// Shows notifications that stay when the page that sent them is closed. A tap goes to that page, or opens the app anew.

self.addEventListener('message', ({ data: message, source }) => {
  const data = { message, page: source.id };
  void self.registration.showNotification(message.title, { body: message.body, data });
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(open(event.notification.data));
});

async function open({ message, page: id }) {
  const page = await self.clients.get(id);
  if (!page) return self.clients.openWindow(`/?notification=${encodeURIComponent(JSON.stringify(message))}`);
  page.postMessage(message);
  return page.focus();
}
