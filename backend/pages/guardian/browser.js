(function () {
  const form = document.querySelector('form');
  const fields = form.elements;
  const partOf = (name) => form.querySelector(`[data-field="${name}"]`);

  const pad = signaturePad(form.querySelector('canvas'), keep);
  const photo = photoField(partOf('photo'));
  form.querySelector('[data-clear]').onclick = pad.clear;
  form.addEventListener('input', ({ target }) => {
    hideError(target);
    showCustody();
    keep();
  });
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    if (isComplete()) send();
  });
  form.hidden = false;
  document.querySelector('[data-unsupported]').hidden = true;
  takeUp();

  function hideError(field) {
    field.closest('[data-field]').querySelector('.error').hidden = true;
  }

  function showCustody() {
    partOf('custody').hidden = fields.transport.value !== 'no';
  }

  /** Shows beside each field what is missing, and goes to the first of these fields. */
  function isComplete() {
    const problems = {
      treatment: !fields.treatment.value && 'Please choose yes or no.',
      transport: !fields.transport.value && 'Please choose yes or no.',
      custody: fields.transport.value === 'no' && !fields.custody.value.trim() && 'Please name an adult.',
      name: !fields.name.value.trim() && 'Please enter your name.',
      signature: pad.isEmpty() && 'Please sign here.',
    };
    const missing = Object.keys(problems).filter((name) => {
      const line = partOf(name).querySelector('.error');
      line.hidden = !problems[name];
      line.textContent = problems[name] || '';
      return problems[name];
    });
    if (missing.length > 0) partOf(missing[0]).scrollIntoView({ behavior: 'smooth', block: 'center' });
    return missing.length === 0;
  }

  async function send() {
    const button = form.querySelector('.main');
    const failure = form.querySelector('[data-failure]');
    const label = button.textContent;
    button.disabled = true;
    button.textContent = 'Sending…';
    failure.hidden = true;
    const patience = new AbortController();
    const timer = setTimeout(() => patience.abort(), 90000);
    try {
      const response = await fetch(location.href, {
        method: 'POST',
        signal: patience.signal,
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify({ ...written(), signature: pad.toPicture(), photo: photo.value }),
      });
      if (!response.ok) throw new Error(String(response.status));
      const answer = await response.text();
      forget();
      document.querySelector('main').outerHTML = answer;
      scrollTo(0, 0);
      document.querySelector('h1').focus();
    } catch {
      failure.hidden = false;
      button.disabled = false;
      button.textContent = label;
    } finally {
      clearTimeout(timer);
    }
  }

  function written() {
    const names = ['treatment', 'transport', 'custody', 'name', 'relationship'];
    return Object.fromEntries(names.map((name) => [name, fields[name].value]));
  }

  // Old phones may unload the page while the camera is open, so what was entered is kept and filled in again.
  function keep() {
    try {
      sessionStorage.setItem(location.search, JSON.stringify({ ...written(), strokes: pad.strokes() }));
    } catch {
      // Some browsers store nothing in private windows.
    }
  }
  function forget() {
    try {
      sessionStorage.removeItem(location.search);
    } catch {
      // Without storage there is nothing to forget.
    }
  }
  function takeUp() {
    try {
      const { strokes, ...kept } = JSON.parse(sessionStorage.getItem(location.search)) || {};
      Object.keys(kept).forEach((name) => (fields[name].value = kept[name]));
      if (strokes) pad.draw(strokes);
    } catch {
      // Without stored values the form begins empty.
    }
    showCustody();
  }

  function signaturePad(canvas, onChange) {
    const context = canvas.getContext('2d');
    /** Each stroke is a list of points, whose coordinates are fractions of the pad's width. */
    let strokes = [];
    let finger = null;

    function place(event) {
      const frame = canvas.getBoundingClientRect();
      return [(event.clientX - frame.left) / frame.width, (event.clientY - frame.top) / frame.width];
    }
    function redraw() {
      const scale = Math.max(devicePixelRatio, 2);
      const width = canvas.clientWidth;
      canvas.width = width * scale;
      canvas.height = canvas.clientHeight * scale;
      context.fillStyle = '#ffffff';
      context.fillRect(0, 0, canvas.width, canvas.height);
      context.scale(scale, scale);
      context.lineWidth = 2.5;
      context.lineCap = context.lineJoin = 'round';
      strokes.forEach((stroke) => {
        context.beginPath();
        stroke.forEach(([x, y], index) => context[index ? 'lineTo' : 'moveTo'](x * width, y * width));
        // Makes a dot visible, which is a stroke of a single point.
        if (stroke.length === 1) context.lineTo(stroke[0][0] * width + 0.1, stroke[0][1] * width);
        context.stroke();
      });
    }

    function begin(id, point) {
      if (finger !== null) return;
      hideError(canvas);
      finger = id;
      strokes.push([place(point)]);
      redraw();
    }
    function follow(id, point) {
      if (id !== finger) return;
      strokes[strokes.length - 1].push(place(point));
      redraw();
    }
    function end(id) {
      if (id !== finger) return;
      finger = null;
      onChange();
    }
    function listen(kind, names, pointsOf) {
      [begin, follow, end, end].forEach((use, index) =>
        canvas.addEventListener(kind + names[index], (event) => {
          event.preventDefault();
          pointsOf(event).forEach(([id, point]) => use(id, point));
        }),
      );
    }
    if (window.PointerEvent) {
      listen('pointer', ['down', 'move', 'up', 'cancel'], (event) => [[event.pointerId, event]]);
      canvas.addEventListener('pointerdown', (event) => canvas.setPointerCapture(event.pointerId));
    } else {
      // Old phones know only touch events.
      listen('touch', ['start', 'move', 'end', 'cancel'], (event) =>
        Array.from(event.changedTouches).map((touch) => [touch.identifier, touch]),
      );
    }
    addEventListener('resize', redraw);
    redraw();

    return {
      isEmpty: () => strokes.length === 0,
      strokes: () => strokes,
      toPicture: () => canvas.toDataURL('image/png'),
      draw(kept) {
        strokes = kept;
        redraw();
      },
      clear() {
        strokes = [];
        redraw();
        onChange();
      },
    };
  }

  function photoField(part) {
    const input = part.querySelector('input');
    const preview = part.querySelector('img');
    const remove = part.querySelector('[data-remove-photo]');
    const error = part.querySelector('.error');
    const field = { value: null };

    function show(value) {
      field.value = value;
      preview.hidden = remove.hidden = !value;
      if (value) preview.src = value;
    }
    input.onchange = async () => {
      const file = input.files[0];
      if (!file) return;
      error.hidden = true;
      try {
        show(await smallPicture(file));
      } catch {
        show(null);
        error.textContent = 'This picture can’t be read. Take another one, or go on without.';
        error.hidden = false;
      }
      input.value = '';
    };
    remove.onclick = () => show(null);
    return field;
  }

  /**
   * Draws the picture anew, smaller if it is large, so that it is quick to send and loses hidden data such as the place
   * where it was taken.
   */
  async function smallPicture(file) {
    const LONGEST_SIDE = 1600;
    const image = new Image();
    const address = URL.createObjectURL(file);
    try {
      await new Promise((resolve, reject) => {
        image.onload = resolve;
        image.onerror = reject;
        image.src = address;
      });
      const scale = Math.min(1, LONGEST_SIDE / Math.max(image.width, image.height));
      const canvas = document.createElement('canvas');
      canvas.width = Math.round(image.width * scale);
      canvas.height = Math.round(image.height * scale);
      canvas.getContext('2d').drawImage(image, 0, 0, canvas.width, canvas.height);
      return canvas.toDataURL('image/jpeg', 0.8);
    } finally {
      URL.revokeObjectURL(address);
    }
  }
})();
