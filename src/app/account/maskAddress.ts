/** Enough of the number for its owner to know it by. */
export function maskPhone(phone: string): string {
  return phone.length < 7 ? phone : `${phone.slice(0, 3)}****${phone.slice(-4)}`
}

export function maskEmail(email: string): string {
  const at = email.lastIndexOf('@')
  if (at < 0) return email
  const shown = at <= 2 ? 1 : 2
  return `${email.slice(0, shown)}***${email.slice(at)}`
}
