/*
 * Signs in as seeded people on a test backend, walks to chosen screens and saves pictures of them,
 * one sheet per screen and color mode. Each step opens its own browser contexts through open,
 * presses its way to a screen and hands the page to shots, which takes it through the entries of
 * SIZES. The first argument picks the steps and the second the modes. Steps run one after another
 * on one browser and one backend, so what a step stores in the backend is still there for the
 * next.
 */
import { chromium, type Page } from '/work/main/node_modules/@playwright/test';
import { writeFileSync, mkdirSync } from 'node:fs';
import { startTestBackend } from '/work/main/backend/testing';
import { chromiumPath } from '/work/main/scripts/chromium.mjs';
import { signIn, seeTabs, skipFirstRun } from '/work/main/e2e/person';
import { fakeCamera, filmCode } from '/work/main/e2e/fakeCamera';
/**
 * The film below lies in the parent folder, which the recursive call creates as well. It also
 * accepts a folder that is already there.
 */
const OUT = '/tmp/firstcontact/out'; mkdirSync(OUT, { recursive: true });
const only = process.argv[2]?.split(',');
const modes = (process.argv[3] ?? 'dark').split(',');
/**
 * The process id keeps two runs from sharing a film. With BLANK set, two equal gray frames are
 * written to the same path: each holds 640 × 480 = 307200 bytes of brightness and 640 × 240 =
 * 153600 bytes for the two color planes together, as 4:2:0 asks.
 */
const film = `/tmp/firstcontact/${process.pid}.y4m`; filmCode(film, 'hello'); if (process.env.BLANK) { const b = Buffer.from('YUV4MPEG2 W640 H480 F10:1 Ip A1:1 C420jpeg\n'); const f = Buffer.concat([Buffer.from('FRAME\n'), Buffer.alloc(640*480, 120), Buffer.alloc(640*240, 128)]); writeFileSync(film, Buffer.concat([b, f, f])); }
/**
 * Name, width, height and text scale. The scaled entries come last, since enlarge changes the page
 * and nothing changes it back.
 */
const SIZES: [string, number, number, number][] = [['phone',390,844,1],['small',320,568,1],['wide',844,390,1],['tablet',820,1180,1],['tabletwide',1180,820,1],['big',390,844,2],['bigsmall',320,568,2]];
/**
 * A string must match the whole name, while a pattern may match a part of it. Hidden buttons are
 * left out, and first avoids the error that Playwright raises when a click finds several matches.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).filter({ visible: true }).first().click();
async function enlarge(page: Page, by: number) {
  await page.evaluate((by) => {
    // The mark keeps an element from growing twice: "bigsmall" follows "big" on the same page, and
    // 16px text has to go to 32px once and not on to 64px.
    const all = [...document.querySelectorAll<HTMLElement>('#root *, body > div *')].filter((e) => !(e as any).__big && ((e.dir === 'auto') || e.tagName === 'INPUT' || e.tagName === 'TEXTAREA'));
    // All sizes are read before the first one is written. Otherwise a child that inherits its size
    // from an enlarged parent would be measured at 32px and set to 64px.
    const sizes = all.map((e) => { const s = getComputedStyle(e); return [parseFloat(s.fontSize), parseFloat(s.lineHeight)]; });
    // Icon fonts keep their size. A line height of "normal" parses to NaN, which is falsy, so it
    // is left to follow the font size.
    all.forEach((e, i) => { if (/Ionicons|ionicons/.test(getComputedStyle(e).fontFamily)) return; (e as any).__big = true; e.style.fontSize = sizes[i]![0]! * by + 'px'; if (sizes[i]![1]) e.style.lineHeight = sizes[i]![1]! * by + 'px'; });
  }, by);
}
(async () => {
  const backend = await startTestBackend({ app: process.env.APP_BUILD });
  await backend.serviceClient().from('shift_rollover_pending').delete().not('id', 'is', null);
  const elena = await backend.signedIn('elena@sentrova.test');
  // Without an order, this takes whichever event the database returns first.
  const { data: ev } = await backend.serviceClient().from('events').select('id').limit(1).single();
  await elena.rpc('create_thread', { p_type: 'event', p_name: 'Now', p_event_id: ev!.id, p_channel_type: 'all_staff' }).throwOnError();
  const browser = await chromium.launch({ executablePath: chromiumPath(), args: fakeCamera(film) });
  for (const mode of modes) {
    const shots = async (page: Page, name: string) => {
      const images: string[] = [];
      for (const [size, width, height, by] of SIZES) {
        await page.setViewportSize({ width, height });
        await page.waitForTimeout(350);
        if (by > 1) { await enlarge(page, by); await page.waitForTimeout(200); }
        const png = await page.screenshot({ animations: 'disabled' });
        // The picture is embedded as data, so the sheet needs no image files. At 0.62, a
        // screenshot 390 wide is shown 241.8 pixels wide.
        images.push(`<figure><img width=${width * 0.62} src="data:image/png;base64,${png.toString('base64')}"></figure>`);
        if (by > 1 && size === 'big') { /* stays enlarged for the small one */ }
      }
      // Back to phone size, as a step may go on pressing after its pictures, the way the group
      // step does after "group-venue".
      await page.setViewportSize({ width: 390, height: 844 });
      const sheet = await browser.newPage({ viewport: { width: 1900, height: 900 } });
      await sheet.setContent(`<style>body{margin:4px;background:#777;display:flex;flex-wrap:wrap;gap:6px}figure{margin:0}</style>${images.join('')}`);
      await sheet.screenshot({ path: `${OUT}/${name}-${mode}.png`, fullPage: true });
      await sheet.close();
      console.log(name, mode);
    };
    const open = async (email: string) => {
      // A new context shares no storage or cookies with earlier ones, so each call starts signed
      // out.
      const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, colorScheme: mode as 'dark', permissions: ['camera'] });
      await skipFirstRun(context);
      const page = await context.newPage();
      page.on('pageerror', (e) => console.log('PAGEERROR', e.message));
      page.on('console', (m) => m.type() === 'error' && console.log('console', m.text().slice(0, 300)));
      // This runs before the app's own scripts on every load, and ??= leaves a stored choice
      // alone, so a reload doesn't overwrite it.
      await page.addInitScript((m) => (localStorage['sentrova_theme_mode'] ??= JSON.stringify(m)), mode);
      await page.goto(backend.url); await signIn(page, email); await seeTabs(page);
      return page;
    };
    const steps: Record<string, () => Promise<void>> = {
      async message() {
        const page = await open('maya@sentrova.test');
        await press(page, /^Comms/); await press(page, /^DMs/); await press(page, 'New message');
        await page.getByPlaceholder('Search by name...').fill('re'); await page.waitForTimeout(900);
        await shots(page, 'message');
        await page.reload(); await page.context().close();
      },
      async sheet() {
        const page = await open('maya@sentrova.test');
        await press(page, /^Comms/); await press(page, /^DMs/); await press(page, 'New message');
        await page.getByPlaceholder('Search by name...').fill('hana'); await press(page, /Hana/);
        await page.waitForTimeout(2500); await shots(page, 'sheet-scan');
        await page.context().close();
        // Starts again on a new page, since the pictures above left the first one with enlarged
        // text.
        const again = await open('maya@sentrova.test');
        await press(again, /^Comms/); await press(again, /^DMs/); await press(again, 'New message');
        await again.getByPlaceholder('Search by name...').fill('hana'); await press(again, /Hana/);
        await again.getByRole('tab', { name: 'Enter ID' }).click(); await again.getByPlaceholder('XXXXXXXX').fill('12345678'); await press(again, 'Verify ID');
        await again.waitForTimeout(500); await shots(again, 'sheet-typed'); await again.context().close();
      },
      async channel() {
        const page = await open('elena@sentrova.test');
        await press(page, /^Comms/); await press(page, /^Channels/); await press(page, 'New channel');
        await page.getByPlaceholder('e.g., NYC Operations').fill('Storm watch');
        await page.getByRole('radio', { name: /^Regional/ }).click(); await page.getByRole('checkbox', { name: 'Connecticut' }).click();
        await shots(page, 'channel'); await page.context().close();
      },
      async group() {
        const page = await open('elena@sentrova.test');
        await press(page, /^Comms/); await press(page, /^Groups/); await page.waitForTimeout(500);
        await press(page, /^Event Groups/); await press(page, 'New group');
        await page.waitForTimeout(600); await shots(page, 'group-type'); await page.context().close();
        const b = await open('elena@sentrova.test');
        await press(b, /^Comms/); await press(b, /^Groups/); await press(b, /^Event Groups/); await press(b, 'New group');
        await b.getByRole('radio', { name: /^Event/ }).click(); await b.waitForTimeout(900);
        await shots(b, 'group-event'); await b.context().close();
        const c = await open('elena@sentrova.test');
        await press(c, /^Comms/); await press(c, /^Groups/); await press(c, /^Event Groups/); await press(c, 'New group');
        await c.getByRole('radio', { name: /^Event/ }).click(); await c.waitForTimeout(600); await press(c, /Harbor/); await press(c, 'Next');
        await c.getByRole('radio', { name: /^Custom Ops/ }).click(); await c.waitForTimeout(500); await shots(c, 'group-config'); await c.context().close();
        const d = await open('elena@sentrova.test');
        await press(d, /^Comms/); await press(d, /^Groups/); await press(d, /^Event Groups/); await press(d, 'New group');
        await d.getByRole('radio', { name: /^Venue/ }).click(); await d.waitForTimeout(900); await shots(d, 'group-venue'); 
        await d.getByRole('checkbox').filter({visible:true}).first().click(); await press(d, 'Next'); await press(d, 'Next');
        await d.getByPlaceholder('Search by name...').fill('ma'); await d.waitForTimeout(900); await press(d, /Maya/); await d.waitForTimeout(300); await shots(d, 'group-members'); await d.context().close();
      },
      async settings() {
        const page = await open('ada@sentrova.test');
        await press(page, /^Comms/); await press(page, /^Channels/); await page.getByText('new-york', {exact:true}).filter({visible:true}).first().click(); await page.waitForTimeout(800);
        // The pattern leaves out the first letter, so it matches both "Settings" and "settings".
        await press(page, /ettings/); await page.waitForTimeout(900); await shots(page, 'settings'); await page.context().close();
        const b = await open('ada@sentrova.test');
        await press(b, /^Comms/); await press(b, /^Channels/); await b.getByText('new-york', {exact:true}).filter({visible:true}).first().click(); await b.waitForTimeout(800);
        await press(b, /ettings/); await b.waitForTimeout(900); await press(b, 'Edit regions'); await b.waitForTimeout(900); await shots(b, 'settings-regions'); await b.context().close();
        const c = await open('ada@sentrova.test');
        await press(c, /^Comms/); await press(c, /^Channels/); await c.getByText('new-york', {exact:true}).filter({visible:true}).first().click(); await c.waitForTimeout(800);
        await press(c, /ettings/); await c.waitForTimeout(900); await press(c, 'Choose an icon'); await c.waitForTimeout(900); await shots(c, 'settings-icons'); await c.context().close();
      },
      async card() {
        const page = await open('maya@sentrova.test');
        await press(page, /^Resources/); await page.waitForTimeout(500); await shots(page, 'resources'); await page.context().close();
        const b = await open('maya@sentrova.test');
        await press(b, /^Resources/); await press(b, 'My ID'); await b.waitForTimeout(1200); await shots(b, 'card'); await b.context().close();
        const c = await open('maya@sentrova.test');
        await press(c, /^Resources/); await press(c, 'My ID'); await c.waitForTimeout(1000); await press(c, "Scan Someone's ID"); await c.waitForTimeout(2500); await shots(c, 'scan'); await c.context().close();
      },
    };
    for (const [name, step] of Object.entries(steps)) {
      // With "card,sheet" the sheet step still runs before card, because the order is that of the
      // object and not of the argument. No argument, or "all" in first place, runs every step.
      if (only && only[0] !== 'all' && !only.includes(name)) continue;
      // A step that fails is logged and the loop goes on. The contexts it left open last until the
      // browser closes.
      await step().catch((error) => console.log('FAILED', name, String(error).slice(0, 700)));
    }
  }
  await browser.close(); await backend.stop(); process.exit(0);
})();
