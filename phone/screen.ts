import { setTimeout } from 'node:timers/promises';

import { SCREEN_SIZE, standIn } from './modules';
import { until } from './until';

const FRAME = { x: 0, y: 0, ...SCREEN_SIZE };
/** Nobody taps on what they see any sooner. */
const SIGHT_MS = 200;

interface View {
  tag: number;
  kind: string;
  props: Record<string, unknown>;
  children: View[];
  /** The renderer's own name for the view, to which events are sent. */
  handle: unknown;
}

type Name = string | RegExp;
type SendEvent = (handle: unknown, event: string, details: object) => void;

/** The screen on which React Native's renderer draws, without a layout. Its functions are what people do with it. */
export class Screen {
  #views: View[] = [];
  readonly #laidOut = new Set<number>();
  #send: SendEvent = () => {};

  /** The native side of the renderer. Views never change: the renderer makes new ones instead. */
  readonly uiManager = standIn({
    registerEventHandler: (send: SendEvent) => (this.#send = send),
    createNode: (tag: number, kind: string, _root: number, props: object | null, handle: unknown): View => ({
      ...{ tag, kind, handle },
      props: { ...props },
      children: [],
    }),
    cloneNodeWithNewChildren: (view: View): View => ({ ...view, children: [] }),
    cloneNodeWithNewProps: (view: View, props: object): View => ({
      ...view,
      props: { ...view.props, ...props },
    }),
    cloneNodeWithNewChildrenAndProps: (view: View, props: object): View => ({
      ...view,
      props: { ...view.props, ...props },
      children: [],
    }),
    appendChild: (parent: View, child: View) => parent.children.push(child),
    createChildSet: () => [],
    appendChildToSet: (views: View[], view: View) => views.push(view),
    completeRoot: (_root: number, views: View[]) => this.#show(views),
  });

  async see(name: Name): Promise<void> {
    await this.#find(name, () => true);
  }

  async press(name: Name): Promise<void> {
    const button = await this.#find(name, ({ props }) => props.accessible === true);
    this.#send(button.handle, 'topClick', {});
  }

  async type(name: Name, text: string): Promise<void> {
    const field = await this.#find(name, ({ kind }) => kind === 'AndroidTextInput');
    this.#send(field.handle, 'topChange', { text });
  }

  #show(views: View[]): void {
    this.#views = views;
    for (const { tag, kind, props, handle } of allOf(views)) {
      if (this.#laidOut.has(tag)) continue;
      this.#laidOut.add(tag);
      if (props.onLayout) setImmediate(() => this.#send(handle, 'topLayout', { layout: FRAME }));
      if (kind === 'RNCSafeAreaProvider') {
        const insets = { top: 0, right: 0, bottom: 0, left: 0 };
        setImmediate(() => this.#send(handle, 'topInsetsChange', { insets, frame: FRAME }));
      }
    }
  }

  async #find(name: Name, isMeant: (view: View) => boolean): Promise<View> {
    await setTimeout(SIGHT_MS);
    const isCalled = (found: string) => (typeof name === 'string' ? found === name : name.test(found));
    return until(
      // Views that lie on top come last.
      () => allOf(this.#views).findLast((view) => isMeant(view) && isCalled(nameOf(view))),
      () => `Nobody finds ${name} on the screen, which ends with:\n${this.#read().slice(-500)}`,
    );
  }

  #read(): string {
    const texts = allOf(this.#views).filter(({ kind }) => kind === 'RCTText');
    return texts.map(nameOf).filter(Boolean).join(' | ');
  }
}

/** The views that aren't hidden. */
const allOf = (views: View[]): View[] =>
  views.flatMap((view) => (view.props.display === 'none' ? [] : [view, ...allOf(view.children)]));

/** The view's name as a screen reader says it. Icons are characters for private use, which it leaves out. */
function nameOf({ props, children }: View): string {
  const name = props.accessibilityLabel ?? props.text ?? children.map(nameOf).join(' ');
  return String(name)
    .replace(/[\s\p{Co}]+/gu, ' ')
    .trim();
}
