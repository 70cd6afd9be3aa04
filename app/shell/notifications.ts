/** The phone's switch for this app's notifications. */
export const notifications = {
  isOn: () => 'Notification' in window && Notification.permission === 'granted',
  /** Asks the user, where he hasn't decided yet. */
  on: async () => {
    if ('Notification' in window) await Notification.requestPermission()
  },
}
