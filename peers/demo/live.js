// Keeps the demo's page current. Only a section that has changed is replaced, so that what the
// user has unfolded or typed elsewhere stays.

const drawn = new Map([...document.querySelectorAll('section')].map((it) => [it.id, it.innerHTML]));

async function refresh() {
  const response = await fetch('/_demo/');
  const fresh = new DOMParser().parseFromString(await response.text(), 'text/html');
  for (const section of fresh.querySelectorAll('section')) {
    const shown = document.getElementById(section.id);
    const isBeingTyped = shown?.querySelector('input:focus')?.value;
    if (drawn.get(section.id) === section.innerHTML || isBeingTyped) continue;
    drawn.set(section.id, section.innerHTML);
    shown?.replaceWith(section);
  }
}

// A server that is away is simply asked again.
setInterval(() => document.hidden || refresh().catch(() => {}), 2000);

// Sent from here, a button leaves the page where it is scrolled to.
document.addEventListener('submit', async (event) => {
  event.preventDefault();
  const form = event.target;
  try {
    const body = new URLSearchParams(new FormData(form));
    const response = await fetch(form.getAttribute('action'), { method: 'POST', body });
    if (!response.ok) throw new Error((await response.json()).Message);
    form.reset();
    await refresh();
  } catch (error) {
    alert(error.message);
  }
});
