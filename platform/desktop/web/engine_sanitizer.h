// For the main file of a program that runs the browser engine. The engine frees objects by the size of their base
// class and keeps memory to the end; the address sanitizer is told so, and checks everything else.
#pragma once

extern "C" const char* __asan_default_options() { return "new_delete_type_mismatch=0:detect_leaks=0"; }
