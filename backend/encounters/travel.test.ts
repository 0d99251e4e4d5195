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
