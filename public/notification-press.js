// A part of worker.js: a press on a notification brings the planner to the front, or opens the page that had shown it.

self.addEventListener('notificationclick', event => {
  event.notification.close()
  event.waitUntil(bringUp(event.notification.data))
})

async function bringUp(address) {
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  const page = pages.find(({ url }) => url === address) ?? pages[0]
  return page ? page.focus() : self.clients.openWindow(address)
}
