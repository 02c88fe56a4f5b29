/** Whose phone this is. It belongs to the phone, not to the app's own storage, which a sign-out clears. */
const key = 'phone-number'
let refused = '' // by a phone that stores nothing

function storedNumber() {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

export const ownNumber = () =>
  refused || (storedNumber() ?? document.querySelector<HTMLOptionElement>('#phone-numbers option')?.value ?? '')

export function keepNumber(mobile: string) {
  refused = ''
  try {
    localStorage.setItem(key, mobile)
  } catch {
    refused = mobile
  }
}
