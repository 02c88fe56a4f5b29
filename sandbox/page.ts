// Shows on the page what only the sandbox can show: text messages, which no phone receives, and whose phone it may be.

interface Sms {
  mobile: string
  code: string
}

const look = `
  position: fixed; z-index: 99999; top: 12px; left: 12px; right: 12px; padding: 12px 16px; border: 0; border-radius: 16px;
  background: rgb(255 255 255 / 0.96); box-shadow: 0 6px 24px rgb(0 0 0 / 0.18); color: #333; font: 15px/1.5 sans-serif; text-align: left;`

function show({ mobile, code }: Sms) {
  document.getElementById('sms')?.remove()
  const card = document.createElement('button')
  card.id = 'sms'
  card.style.cssText = look
  card.innerHTML = `<small style="color:#666">短信 · 发给 ${mobile}</small><br>【禾川汇】验证码 <b style="font-size:20px;letter-spacing:2px">${code}</b>，五分钟内有效。`
  card.onclick = () => card.remove()
  document.body.append(card)
  setTimeout(() => card.remove(), 60_000)
}

const phone = new WebSocket(`${location.origin.replace('http', 'ws')}/sandbox/phone`)
phone.onmessage = ({ data }) => show(JSON.parse(data))

// The people to sign in as: the phone's own question for its number offers them.
const numbers = document.body.appendChild(document.createElement('datalist'))
numbers.id = 'phone-numbers'
numbers.append(...['13800001001', '13800001002', '13800001003'].map((number) => new Option(number)))

/** For the browser's console: `sandbox('/api/memberInfo', { status: 502 }, { times: 1 })`. */
Object.assign(window, {
  sandbox: (path: string, instead: object, options?: object) =>
    fetch('/sandbox/answer', { method: 'POST', body: JSON.stringify({ path, instead, options }) }).then(({ ok }) => ok),
})

export {}
