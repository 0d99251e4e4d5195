const form = document.querySelector('#write');
const list = document.querySelector('#texts');
const address = new URL(location.href);

async function show() {
  address.searchParams.set('number', form.from.value);
  const texts = await (await fetch(address)).json();
  list.replaceChildren(
    ...texts.map(({ isSent, text, pictures }) => {
      const line = document.createElement('p');
      const files = pictures.length > 0 ? ` (${pictures.length} pictures)` : '';
      line.textContent = `${isSent ? 'Phone' : 'Firm'}: ${text}${files}`;
      return line;
    }),
  );
}

function read(file) {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result);
    reader.readAsDataURL(file);
  });
}

form.addEventListener('submit', async (event) => {
  event.preventDefault();
  const pictures = await Promise.all([...form.pictures.files].map(read));
  address.searchParams.delete('number');
  const body = JSON.stringify({ from: form.from.value, text: form.text.value, pictures });
  const answer = await fetch(address, { method: 'POST', body });
  if (!answer.ok) return alert((await answer.json()).message);
  form.text.value = form.pictures.value = '';
  await show();
});
form.from.addEventListener('change', show);
setInterval(show, 2000);
show();
