import { PhoneEnvironment } from '../../src/testing/phoneEnvironment';

/** Runs the measurements as on a phone, against the firm that has grown. */
export default class GrownPhone extends PhoneEnvironment {
  override async setup(): Promise<void> {
    await super.setup();
    this.connectTo(process.env.GROWN_FIRM!);
  }
}
