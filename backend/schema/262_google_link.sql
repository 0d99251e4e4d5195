-- People link their Google account in a browser, which knows nothing of the app's session. So the address that opens there
-- has a ticket, which says whose account it is. A ticket is good once, and ends with the session. Otherwise, the next person
-- on the phone could link their own Google account to the account of the person before.

create table legacy.google_tickets (
  ticket_hash text primary key,
  person uuid not null references staff.people on delete cascade,
  -- Null for a token of the older back end, which has no session.
  session_id uuid,
  expires_at timestamptz not null default now() + interval '15 minutes'
);

create function public.begin_google_link() returns text
language plpgsql security definer set search_path = '' as $$
declare
  me staff.people := caller.person();
  ticket text := encode(extensions.gen_random_bytes(24), 'hex');
begin
  perform caller.must(me.id is not null);
  delete from legacy.google_tickets where expires_at < now() or person = me.id;
  insert into legacy.google_tickets (ticket_hash, person, session_id)
  values (encode(sha256(ticket::bytea), 'hex'), me.id, (auth.jwt() ->> 'session_id')::uuid);
  return ticket;
end $$;

create function public.end_google_link() returns void
language plpgsql security definer set search_path = '' as $$
begin
  update staff.people set google_linked = false, google_email = null, updated_at = now()
  where auth_user_id = caller.account();
  perform caller.must(found);
end $$;

-- The person to whom the ticket belongs. Null if the ticket isn't valid.
create function legacy.google_owner(ticket text) returns uuid
language sql stable security definer set search_path = '' as $$
  select person from legacy.google_tickets
  where ticket_hash = encode(sha256(ticket::bytea), 'hex') and expires_at > now()
    and (session_id is null or session_id in (select id from auth.sessions))
$$;

-- The Google address that the local back end's imitation of Google's sign-in offers.
create function legacy.google_address(ticket text) returns text
language sql stable security definer set search_path = '' as $$
  select lower(concat_ws('.', p.first_name, p.last_name)) || '@mail.test'
  from staff.people p where p.id = legacy.google_owner(ticket)
$$;

-- Takes a person's ticket when they come back from Google. Without an address they have refused. False if the Google account
-- is linked to somebody else, with whom it stays.
create function legacy.finish_google_link(ticket text, google_address text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare owner uuid := legacy.google_owner(ticket);
begin
  delete from legacy.google_tickets where ticket_hash = encode(sha256(ticket::bytea), 'hex');
  if exists (select from staff.people where google_linked and google_email = google_address and id <> owner) then
    return false;
  end if;
  update staff.people set google_linked = true, google_email = google_address, updated_at = now()
  where id = owner and google_address <> '';
  return true;
end $$;
revoke execute on function legacy.google_owner, legacy.google_address, legacy.finish_google_link from public;
grant execute on function legacy.google_address, legacy.finish_google_link to service_role;
