/** Whether the phone allows notifications for this app. */
export const notifications = {
  isOn: () => 'Notification' in window && Notification.permission === 'granted',
  /** Asks the user, unless there is a decision already. */
  on: async () => {
    if ('Notification' in window) await Notification.requestPermission()
  },
}
