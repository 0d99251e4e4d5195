import { Firm } from './firm';

let firm: Firm;
beforeAll(async () => {
  firm = await Firm.open();
});
afterAll(() => firm.close());

test('two coordinators change the rides of two people who fetch each other', async () => {
  const people = await firm.query<{ id: string }>(
    `select id from auth.users where email in ('elena@sentrova.test', 'ruben@sentrova.test')`,
  );
  const rides = await firm.query<{ id: string }>(
    `insert into public.travel_pickups (travel_request_id, driver_user_id)
     select trip.id, driver from public.travel_requests trip join unnest($1::uuid[]) driver on driver <> user_id
     where user_id = any ($1) order by driver returning id`,
    [people.map(({ id }) => id)],
  );
  const uma = await firm.signedIn('uma@sentrova.test');
  const move = ({ id }: { id: string }) =>
    uma.from('travel_pickups').update({ location: 'Gate 2' }).eq('id', id);
  for (const order of [rides, rides.toReversed()]) {
    const answers = await firm.meet(
      `select from public.travel_changes where account = '${people[0]!.id}' for update`,
      order.map((ride) => () => move(ride)),
    );
    expect(answers.map(({ error }) => error)).toEqual([null, null]);
  }
});

test('a driver signs while something is added to the load: whoever comes second is told', async () => {
  const [driver] = await firm.query<{ id: string }>(
    `select id from auth.users where email = 'ruben@sentrova.test'`,
  );
  const [bol] = await firm.query<{ id: string; mark: string }>(
    `with trip as (insert into public.fleet_trips (trip_code, driver_user_id) values ('T-1', $1) returning id)
     insert into public.fleet_bols (trip_id, bol_number, status) select id, '1', 'ready' from trip
     returning id, loads.mark_of_items(id) as mark`,
    [driver!.id],
  );
  const ruben = await firm.signedIn('ruben@sentrova.test');
  const sign = () =>
    ruben
      .rpc('sign_my_bol', { p_bol_id: bol!.id, p_signature: 'M1,1 L2,2' })
      .setHeader('if-match', `"${bol!.mark}"`);
  const [answer] = await firm.meet(
    `insert into public.fleet_bol_items (bol_id, description, is_hazmat) values ('${bol!.id}', 'Propane', true)`,
    [sign],
  );
  expect(answer!.error?.message).toContain("This load's list has changed");

  const add = () =>
    firm.serviceClient().from('fleet_bol_items').insert({ bol_id: bol!.id, description: 'Helium' });
  const [refusal] = await firm.meet(
    `with bol as (select id from public.fleet_bols where id = '${bol!.id}' for update)
     update public.fleet_bols signed set signature_data = 'M1,1 L2,2' from bol where signed.id = bol.id`,
    [add],
  );
  expect(refusal!.error?.message).toContain('has signed for this list');
});
