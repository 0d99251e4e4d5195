-- Helps to bring rows from old tables into new ones. It lives as long as the connection.

-- The columns of a key that whoever writes a row chooses, such as a state's. Null where rows are numbered as they come.
create function pg_temp.own_key(target regclass) returns text language sql as $$
  select string_agg(quote_ident(attname), ', ') from pg_index
  join pg_attribute on attrelid = indrelid and attnum = any (indkey)
  where indrelid = target and indisprimary having bool_and(not atthasdef and attidentity = '')
$$;

-- The schema's own rows find the old ones by their key. Where they can't, the old ones take their place.
create function pg_temp.make_room(target regclass) returns void language plpgsql as $$
begin
  if pg_temp.own_key(target) is null then execute format('delete from %s', target); end if;
end $$;

-- Writes the rows as far as they fit, and tells how many don't.
create function pg_temp.take_rows(target regclass, sent jsonb) returns integer language plpgsql as $$
declare
  key text := pg_temp.own_key(target);
  half integer := jsonb_array_length(sent) / 2;
  columns text;
  contents text;
  changes text;
begin
  select string_agg(quote_ident(attname), ', '),
    -- A column may need a value by now.
    string_agg(case when attnotnull and atthasdef
      then format('coalesce(%I, %s)', attname, pg_get_expr(adbin, adrelid)) else quote_ident(attname) end, ', '),
    -- The numbers that a table gives by itself never change.
    string_agg(format('%1$I = excluded.%1$I', attname), ', ') filter (where attidentity <> 'a')
  into columns, contents, changes
  from pg_attribute left join pg_attrdef on adrelid = attrelid and adnum = attnum
  where attrelid = target and attnum > 0 and not attisdropped and attgenerated = '' and sent -> 0 ? attname
    -- New tables count their transactions anew.
    and atttypid <> 'xid8'::regtype;

  execute format('insert into %1$s (%2$s) overriding system value
    select %3$s from jsonb_populate_recordset(null::%1$s, $1) %4$s', target, columns, contents, case
    -- What a bucket takes is up to the schema.
    when target = 'storage.buckets'::regclass then 'on conflict do nothing'
    when key is not null then format('on conflict (%s) do update set %s', key, changes) end) using sent;
  return 0;
exception when data_exception or integrity_constraint_violation or raise_exception then
  if half = 0 then return 1; end if;
  return (
    select sum(pg_temp.take_rows(target, part)) from (
      select jsonb_agg(one) as part from jsonb_array_elements(sent) with ordinality as listed (one, place)
      group by place > half
    ) parts
  );
end $$;

-- Removes rows that refer to what is no longer there, and tells how many.
create function pg_temp.drop_orphans() returns setof text language plpgsql as $$
declare
  reference record;
  found_now integer;
  found_this_time integer;
begin
  loop
    found_this_time := 0;
    for reference in
      select conrelid::regclass as child, confrelid::regclass as parent,
        string_agg(format('child.%I is not null', own.attname), ' and ') as is_set,
        string_agg(format('child.%I = parent.%I', own.attname, other.attname), ' and ') as matches
      from pg_constraint, unnest(conkey, confkey) as pair (own_number, other_number)
      join pg_attribute own on own.attnum = own_number join pg_attribute other on other.attnum = other_number
      where contype = 'f' and own.attrelid = conrelid and other.attrelid = confrelid
      group by pg_constraint.oid, conrelid, confrelid
    loop
      execute format('delete from %s child where %s and not exists (select from %s parent where %s)',
        reference.child, reference.is_set, reference.parent, reference.matches);
      get diagnostics found_now = row_count;
      found_this_time := found_this_time + found_now;
      if found_now > 0 then return next format('%s rows of %s', found_now, reference.child); end if;
    end loop;
    exit when found_this_time = 0;
  end loop;
end $$;
