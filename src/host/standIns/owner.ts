/** Whose phone this is. It belongs to the phone, not to the app's own storage, which a sign-out clears. */
const key = 'phone-number'

export const ownNumber = () =>
  localStorage.getItem(key) ?? document.querySelector<HTMLOptionElement>('#phone-numbers option')?.value ?? ''
export const keepNumber = (mobile: string) => localStorage.setItem(key, mobile)
