/** The notifications of the phone. */
export const notifications = {
  isOn: () => 'Notification' in window && Notification.permission === 'granted',
  /** Whether the user has refused them, or the browser doesn't offer any. */
  isRefused: () => !('Notification' in window) || Notification.permission === 'denied',
  /** Asks the user, unless there is a decision already. */
  on: async () => {
    if ('Notification' in window) await Notification.requestPermission()
  },
  /** Returns whether there is a notification now. */
  async show(title: string, options: NotificationOptions): Promise<boolean> {
    if (!notifications.isOn()) return false
    try {
      // On Android only the service worker may show one. It also opens the app after a tap.
      const worker = await navigator.serviceWorker?.getRegistration()
      if (worker?.active) await worker.showNotification(title, options)
      else new Notification(title, options).onclick = () => focus()
      return true
    } catch {
      return false
    }
  },
}
