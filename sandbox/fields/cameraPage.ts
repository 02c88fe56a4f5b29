/** A camera's own page: a landscape that turns with the commands. */
export function cameraPage(name: string) {
  // The page asks its own address plus /view every 300 ms, and a failed try is dropped so that the
  // next can follow. Tilt runs from -60 to 60, which puts the picture between 2% and 98%; a pan of
  // 10 shifts it 40px to the left.
  const html = `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${name}</title>
<style>
  body { margin: 0; height: 60vw; max-height: 100vh; overflow: hidden; background: #000; color: #fff; font: 14px sans-serif }
  div { height: 100%; background: url(/images/scene/camera.svg) 0 50% / auto 170%; transition: transform .3s }
  p { position: absolute; right: 10px; top: 0; text-shadow: 0 0 4px #000 }
</style>
<div></div><p>● ${name}</p>
<script>
  const field = document.querySelector('div')
  async function look() {
    const { data } = await (await fetch(location.pathname + '/view')).json()
    field.style.backgroundPosition = -data.pan * 4 + 'px ' + (50 + data.tilt * .8) + '%'
    field.style.transform = 'scale(' + data.zoom + ')'
  }
  setInterval(() => look().catch(() => {}), 300)
</script>`
  return new Response(html, { headers: { 'Content-Type': 'text/html; charset=utf-8' } })
}
