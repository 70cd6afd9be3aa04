/** Whether the phone allows notifications for this app. */
export const notifications = {
  isOn: () => 'Notification' in window && Notification.permission === 'granted',
  /** Asks the user if he hasn't decided yet. */
  on: async () => {
    if ('Notification' in window) await Notification.requestPermission()
  },
}
