import { dayOf } from '@model/day'

/** The only source of the current time and day on the phone. */
export const clock = {
  now: () => new Date(),
  today: () => dayOf(clock.now()),
}
