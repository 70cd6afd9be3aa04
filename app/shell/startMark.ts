/** This attribute marks a page that was loaded from the phone's own copy because the server couldn't be reached. */
export const WITHOUT_CONNECTION = 'data-without-connection'
