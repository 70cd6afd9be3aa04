/** An attribute of the page that was started from the phone's own copy: the server couldn't be reached. */
export const WITHOUT_CONNECTION = 'data-without-connection'
